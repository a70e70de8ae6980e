/*
 * Carries out the sign-up's server calls and decides which step follows. Account, code and
 * restaurant are submitted through the shared request, with refusals shown in the banner; creating
 * the restaurant then starts the pairing of this device, which reports failures in the draft
 * instead. The results that later calls need, such as the verified token and the owner's session,
 * travel in the draft. An expired token in either phase leads back to the code step.
 */
import { nowIso } from "#src/lib/dates.ts";
import { errorMessage } from "#src/lib/errorMessage.ts";
import { getDarvoApiBaseUrl } from "#src/store/api/baseUrl.ts";
import { showAlert } from "#src/ui/overlays/dialogs.ts";
import {
  beginAccountRegistration,
  createDevicePairingCode,
  createRestaurant,
  resendAccountCode,
  verifyAccountCode,
} from "../../api/registration.ts";
import { getDeviceName, getDevicePlatform } from "../../data/deviceIdentity.ts";
import { ACCOUNT_CODE_LENGTH, describeAccountIssue } from "../../rules/setup/onboarding.ts";
import { normalizeCredentialEmail } from "../../rules/signIn/credentials.ts";
import { finalizeDevicePairing, pairThisDevice } from "../pairing/finalizePairing.ts";
import type { NewOwner, Onboarding } from "./useOnboarding.ts";

const RESEND_WAIT_SECONDS = 60;
const FIRST_BRANCH_NAME = "Matriz";

/** A restaurant may exist although the answer to its creation was lost, and the server mails its owner no code. */
const NO_CODE_FOR_OWNERS = "Si ya tienes cuenta, el código no llegará: vincula este equipo desde tu panel.";

/**
 * The form is checked before request, so an incomplete one costs no server call.
 */
export async function submitAccount({ draft, request, setError, update }: Onboarding): Promise<void> {
  const issue = describeAccountIssue(draft);
  if (issue) return setError(issue);

  await request(async () => {
    const { email, ownerName, password } = draft;
    // Taken when the owner submits and kept in the draft, because it isn't sent until
    // createRestaurant, two steps later.
    const termsAcceptedAt = nowIso();
    const result = await beginAccountRegistration({ email, ownerName, password });
    if (!result.ok) return setError(result.message);
    const notice = `Te enviamos un código a ${normalizeCredentialEmail(email)}. ${NO_CODE_FOR_OWNERS}`;
    update({ step: "code", termsAcceptedAt, code: "", resendWaitSeconds: RESEND_WAIT_SECONDS, notice });
  });
}

/**
 * Leaves the step and any digits already typed as they are; a refusal also leaves the wait
 * untouched, so he may try again at once.
 */
export async function resendCode({ draft, request, setError, update }: Onboarding): Promise<void> {
  await request(async () => {
    const result = await resendAccountCode({ email: draft.email });
    if (!result.ok) return setError(result.message);
    const notice = `Te reenviamos un código nuevo. Revisa tu correo (y la carpeta de spam). ${NO_CODE_FOR_OWNERS}`;
    update({ resendWaitSeconds: RESEND_WAIT_SECONDS, notice });
  });
}

export async function submitCode(
  { draft, request, setError, update }: Onboarding,
  code: string,
): Promise<void> {
  // Needed for the footer button, which can be pressed with a partly filled code; CodeStep's
  // automatic sending already has the full length.
  if (code.length !== ACCOUNT_CODE_LENGTH)
    return setError(`Captura el código de ${ACCOUNT_CODE_LENGTH} dígitos.`);

  await request(async () => {
    const result = await verifyAccountCode({ email: draft.email, code });
    if (result.ok) return update({ step: "restaurant", verifiedAccountToken: result.verifiedAccountToken });
    // The boxes are emptied first because update clears the banner: the other way round, the
    // message would be wiped as soon as it was set.
    update({ code: "" });
    setError(result.message);
  });
}

export async function submitRestaurant(onboarding: Onboarding): Promise<void> {
  const { draft, request, setError, update } = onboarding;
  // Trimming comes before the length check, so a single letter among spaces counts as 1 character
  // and is refused.
  const organizationName = draft.restaurantName.trim();
  if (organizationName.length < 2)
    return setError("El nombre del restaurante debe tener al menos 2 caracteres.");

  await request(async () => {
    const result = await createRestaurant({
      verifiedAccountToken: draft.verifiedAccountToken,
      organizationName,
      branchName: FIRST_BRANCH_NAME,
      tableCount: draft.tableCount,
      tcAcceptedAt: draft.termsAcceptedAt ?? nowIso(),
    });
    // Whoever went back may be selling again by now, and pairing empties the device.
    if (onboarding.hasLeft()) return;
    if (result.ok) {
      // The session is also passed on directly, since the draft captured here won't contain the
      // owner stored by the next update.
      const owner = { accessToken: result.session.accessToken, branchId: result.branch.id };
      update({ owner, password: "" });
      // Not awaited, so the shared request ends here and busy doesn't stay on for the whole
      // pairing. prepareDevice catches its own errors and shows them in the pairing step.
      void prepareDevice(onboarding, owner);
    } else if (result.kind === "token_expired") {
      verifyAgain(onboarding, "Tu código de verificación expiró. Solicita uno nuevo para continuar.");
    } else {
      setError(result.message);
    }
  });
}

/**
 * Repeats the pairing with the session from the draft and doesn't create the restaurant again.
 * Without a session there is nothing to pair with, so it returns to the restaurant form.
 */
export function retryPairing(onboarding: Onboarding): void {
  const { owner } = onboarding.draft;
  if (owner) void prepareDevice(onboarding, owner);
  else onboarding.update({ step: "restaurant" });
}

async function prepareDevice(onboarding: Onboarding, owner: NewOwner): Promise<void> {
  const { update } = onboarding;
  // Moves to the pairing step and clears an earlier failure before any work, so the spinner is
  // what the owner sees.
  update({ step: "pairing", pairingFailure: null });

  let apiBaseUrl: string;
  try {
    // Read apart from the pairing below because a missing setting won't change by trying again,
    // hence canRetry false.
    apiBaseUrl = getDarvoApiBaseUrl();
  } catch (error) {
    return update({
      pairingFailure: { message: errorMessage(error, "La app no está configurada."), canRetry: false },
    });
  }

  try {
    const outcome = await pairWithFirstBranch(apiBaseUrl, owner);
    if (outcome === "paired") update({ step: "pin" });
    else verifyAgain(onboarding, "Tu sesión expiró. Verifica tu correo de nuevo para continuar.");
  } catch (error) {
    update({
      pairingFailure: { message: errorMessage(error, "No se pudo preparar el dispositivo."), canRetry: true },
    });
  }
}

/**
 * Tells two kinds of failure apart: an expired session is returned, since verifying the mail again
 * is the way on, while other refusals are thrown for prepareDevice to show with a retry. A retry
 * runs all of it again and so asks for a fresh pairing code.
 */
async function pairWithFirstBranch(
  apiBaseUrl: string,
  owner: NewOwner,
): Promise<"paired" | "session_expired"> {
  const device = { deviceName: await getDeviceName(), platform: getDevicePlatform() };
  const claim = await createDevicePairingCode({ apiBaseUrl, ...owner, ...device });
  if (!claim.ok && claim.kind === "token_expired") return "session_expired";
  if (!claim.ok) throw new Error(claim.message);

  const pairing = await pairThisDevice(apiBaseUrl, claim.pairingCode);
  if (!pairing.ok) throw new Error(pairing.message);

  const { pullFailed } = await finalizeDevicePairing({ apiBaseUrl, ...pairing });
  // The device is paired by now and holds a bare seed of the restaurant, so a failed download is a
  // warning and not a failure. The alert isn't awaited, and the PIN step comes up without waiting
  // for it to be closed.
  if (pullFailed) {
    void showAlert(
      "Restaurante creado",
      "No pudimos descargar todo el catálogo (revisa tu conexión). Podrás operar al recuperar internet.",
    );
  }
  return "paired";
}

/**
 * The wait is 0 so that a new code can be requested immediately, and the old digits are dropped.
 */
function verifyAgain({ update }: Onboarding, reason: string): void {
  update({ step: "code", code: "", resendWaitSeconds: 0, notice: `${reason} ${NO_CODE_FOR_OWNERS}` });
}
