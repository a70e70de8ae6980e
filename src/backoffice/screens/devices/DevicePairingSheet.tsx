/*
 * Requests a pairing code for a new device from its name, platform and branch, and shows the code
 * with its expiry time above the fields. The sheet stays open after a successful save, because the
 * code has to be read from it. The code is kept together with the form values it was requested
 * with, and is shown only while those are still the form's values.
 */
import { useState } from "react";
import { getDefaultBranchId } from "#src/identity/rules/reachableBranches.ts";
import { RevealedCode } from "#src/identity/screens/admin/RevealedCode.tsx";
import type { Admin } from "#src/identity/screens/admin/useAdminScreen.ts";
import { formatTime } from "#src/lib/dates.ts";
import type { WorkspaceBranch } from "#src/store/rules/workspace.ts";
import { ChoiceChips } from "#src/ui/fields/ChoiceChips.tsx";
import { optionsFromNamed } from "#src/ui/fields/options.ts";
import { TextField } from "#src/ui/fields/TextField.tsx";
import { useForm } from "#src/ui/hooks/useForm.ts";
import { FormSheet } from "#src/ui/overlays/FormSheet.tsx";
import { type AdminDeviceClaim, claimAdminDevice } from "../../api/adminDeviceClaimClient.ts";
import {
  ADMIN_DEVICE_PLATFORM_LABELS,
  type AdminDevicePairingForm,
  type AdminDevicePlatform,
  DEVICE_NAME_MAX_LENGTH,
  formatPairingCode,
  validateAdminDevicePairingForm,
} from "../../rules/adminDeviceRules.ts";

/**
 * The order here is the order of the chips. A platform added here also needs its entry in the
 * label table.
 */
const OFFERED_PLATFORMS: AdminDevicePlatform[] = ["android", "ios"];
const PLATFORM_OPTIONS = OFFERED_PLATFORMS.map((value) => ({
  value,
  label: ADMIN_DEVICE_PLATFORM_LABELS[value],
}));

interface DevicePairingSheetProps {
  admin: Admin;
  branches: WorkspaceBranch[];
  onClose(): void;
}

export function DevicePairingSheet({ admin, branches, onClose }: DevicePairingSheetProps) {
  const branchIds = branches.map(({ id }) => id);
  // The branch starts from the one that this workspace's own device belongs to, as far as
  // getDefaultBranchId accepts it among the given branches.
  const form = useForm<AdminDevicePairingForm>({
    deviceName: "",
    platform: "android",
    branchId: getDefaultBranchId(branchIds, admin.workspace?.device?.branchId),
  });
  // Holds the very values object that save received, since the check below compares by identity
  // and not field by field.
  const [issued, setIssued] = useState<{ claim: AdminDeviceClaim; values: AdminDevicePairingForm } | null>(
    null,
  );
  // A code stands for the fields that it was made from, so it goes with any change to them.
  const claim = issued?.values === form.values ? issued.claim : null;

  async function save(values: AdminDevicePairingForm): Promise<void> {
    // The former code disappears before the new request starts, so a slow or failed request can't
    // leave it on screen as if it were the new one.
    setIssued(null);
    const deviceName = values.deviceName.trim();
    // The claim is awaited before the state is set, so a failure leaves no code. The untrimmed
    // values are stored on purpose: a trimmed copy would be another object and the code would
    // never show. If a field changes during the request, the code that arrives stays hidden.
    setIssued({ claim: await claimAdminDevice({ ...values, deviceName }, admin.api), values });
    admin.setNotice(`Código generado para ${deviceName}.`);
  }

  return (
    <FormSheet
      icon="qr"
      title="Vincular dispositivo"
      subtitle="Código temporal de pareo"
      cancelLabel="Cerrar"
      submitLabel="Generar"
      submitIcon="qr"
      {...form.sheet({ validate: validateAdminDevicePairingForm, save })}
      onClose={onClose}
    >
      {claim && (
        <RevealedCode
          caption="Código de vinculacion"
          code={formatPairingCode(claim.pairingCode)}
          note={`Expira ${formatTime(claim.expiresAt, "sin fecha")}`}
        />
      )}
      <TextField
        label="Nombre del dispositivo"
        placeholder="Tablet Barra"
        maxLength={DEVICE_NAME_MAX_LENGTH}
        autoFocus
        {...form.text("deviceName")}
      />
      <ChoiceChips label="Plataforma" options={PLATFORM_OPTIONS} {...form.choice("platform")} />
      <ChoiceChips label="Sucursal" options={optionsFromNamed(branches)} {...form.choice("branchId")} />
    </FormSheet>
  );
}
