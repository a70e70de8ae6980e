/*
 * Runs the identity flows end to end against a test server: sign-up, device pairing, PIN sign-in,
 * import of a restaurant and account deletion. Most tests start from pairedDemo, which gives each
 * one a server of its own with the demo restaurant and one paired device, so they can alter state
 * without affecting each other. Requests go through the routes, while tests reach into the
 * server's state only for what a client couldn't do, such as expiring codes or reading the
 * mailbox.
 */
import { describe, expect, it } from "vitest";
import { verifyPinSecret } from "#src/identity/rules/signIn/pinHash.ts";
import { DEMO, DEMO_STAFF } from "../../demo/demoRestaurant.ts";
import { issueDemoPairingCode, seedDemoRestaurant } from "../../demo/seedDemo.ts";
import type { Json } from "../http/input.ts";
import type { StandInServer } from "../standInServer.ts";
import { call, startTestServer } from "../testClient.ts";

type SessionBody = { session: { accessToken: string; deviceId: string }; code?: string };

const { organizationId } = DEMO;
const { owner, manager, cashier } = DEMO_STAFF;

/**
 * The fingerprint stands for the installation. Calls that keep the default count as the same PC
 * pairing again, so a second device needs another value.
 */
const pair = (server: StandInServer, pairingCode: unknown, deviceFingerprint = "pc") =>
  call<SessionBody>(server, "POST /v1/auth/device/pair", {
    body: { pairingCode, deviceFingerprint, platform: "windows" },
  });

/**
 * The token returned here belongs to the device, whereas tokenOf gives one for an employee who
 * signed in on it with his PIN. The routes tell the two apart.
 */
async function pairedDemo() {
  const server = await startTestServer();
  seedDemoRestaurant(server);
  const { accessToken: token, deviceId } = (await pair(server, issueDemoPairingCode(server))).body.session;
  const signIn = ({ id: userId, pin }: { id: string; pin: string }) =>
    call<SessionBody>(server, "POST /v1/account-sessions/pin", {
      body: { organizationId, userId, deviceId, pin },
    });
  const tokenOf = async (employee: { id: string; pin: string }) =>
    (await signIn(employee)).body.session.accessToken;
  return { server, token, deviceId, signIn, tokenOf };
}

it("signs up a restaurant whose owner's PIN reaches the paired device as a hash it accepts", async () => {
  const server = await startTestServer();
  const post = (path: string, body: Json, token?: string) =>
    call(server, `POST /v1/${path}`, { body, token });
  const account = { email: "ana@example.com", ownerName: "Ana", password: "tacos de canasta 1" };
  const { email } = account;

  // The weak password is refused first, and the same address can then still sign up.
  expect((await post("auth/register/account", { ...account, password: "corta" })).body.code).toBe(
    "PASSWORD_POLICY_ERROR",
  );
  await post("auth/register/account", account);
  // A malformed code is turned down without spoiling the real one, which is used next.
  expect((await post("auth/register/account/verify", { email, code: "12" })).body.code).toBe(
    "VALIDATION_ERROR",
  );
  const verified = await post("auth/register/account/verify", {
    email,
    code: server.lastCodeMailedTo(email),
  });
  // Whatever the verification replied is passed on as proof for the next step, so this test
  // needn't know its field names.
  const restaurant = { ...verified.body, organizationName: "La Canasta", branchDefaults: { tableCount: 3 } };
  const created = await post("auth/register/organization", restaurant);
  // Sending the same body again fails, which shows that a verification can create only one
  // restaurant.
  expect((await post("auth/register/organization", restaurant)).status).toBe(401);

  const ownerToken = String(created.body.accessToken);
  const branchId = (created.body.branch as Json).id;
  const claim = await post("auth/device/claim", { deviceName: "PC", branchId }, ownerToken);
  const token = (await pair(server, claim.body.pairingCode)).body.session.accessToken;
  // The PIN is set after the device was paired, so the device can only learn of it through the
  // records it pulls below.
  await post("account/device-pin", { pin: "246810" }, ownerToken);

  const workspace = await call(server, "GET /v1/device/workspace", { token });
  // The three tables come from the tableCount given at creation.
  expect(workspace.body).toMatchObject({ device: { branchId }, tables: { length: 3 } });
  const pulled = await call<{ records: [{ payload: { pinHash: string; pinSalt: string } }] }>(
    server,
    "GET /v1/sync/materialized-records?aggregateType=user_credential",
    { token },
  );
  // The device gets a hash and a salt, never the PIN, and checks what is typed against them by
  // itself.
  expect(verifyPinSecret("246810", pulled.body.records[0].payload)).toBe(true);

  // A known address gets an ordinary 202 but no further mail: the single message is still the one
  // from the first sign-up.
  expect((await post("auth/register/account", account)).status).toBe(202);
  expect(server.state.mailbox).toHaveLength(1);
});

describe("pairing", () => {
  it("takes a code once and while it lasts, and knows an installation again", async () => {
    const { server, deviceId } = await pairedDemo();
    const code = issueDemoPairingCode(server);
    // The same fingerprint yields the same device id, so pairing again doesn't add a second
    // device. This also uses up the code for the check below.
    expect((await pair(server, code)).body.session.deviceId).toBe(deviceId);
    const expired = issueDemoPairingCode(server);
    // Moves the expiry to 1970 instead of waiting for the codes to run out.
    for (const issued of server.state.pairingCodes) issued.expiresAt = new Date(0).toISOString();

    const refusals = await Promise.all([code, expired, "I0O1"].map((tried) => pair(server, tried)));
    // In the order tried: 404 for the code already used, 410 for the one that ran out unused, and
    // 400 for a text that was never issued.
    expect(refusals.map(({ status }) => status)).toEqual([404, 410, 400]);
  });

  it("issues codes only to managers, for their own branches", async () => {
    const { server, token, tokenOf } = await pairedDemo();
    const claim = async (token: string, branchId: string = DEMO.branchId) =>
      (await call(server, "POST /v1/auth/device/claim", { token, body: { deviceName: "PC", branchId } }))
        .status;
    // A device token is no sign-in, hence 401. The cashier lacks the role and the manager lacks
    // the second branch, both 403; only the manager in his own branch gets a code.
    expect([
      await claim(token),
      await claim(await tokenOf(cashier)),
      await claim(await tokenOf(manager), DEMO.secondBranchId),
      await claim(await tokenOf(manager)),
    ]).toEqual([401, 403, 403, 201]);
  });

  it("tells a revoked device from an expired token, and pairing again doesn't revive the old one", async () => {
    const { server, token, signIn } = await pairedDemo();
    const workspace = (token: string) => call(server, "GET /v1/device/workspace", { token });
    expect(await workspace("unknown")).toMatchObject({ status: 401, body: { code: "UNAUTHORIZED" } });

    // The demo's first device is the one paired above, so this revokes the device that token
    // belongs to.
    server.edit(organizationId, ({ devices }) => Object.assign(devices[0] ?? {}, { status: "revoked" }));
    // Uses the default fingerprint again, so a revoked installation has to come back with a
    // working token of its own.
    const again = await pair(server, issueDemoPairingCode(server));
    expect((await workspace(again.body.session.accessToken)).status).toBe(200);
    // Both ways in through the old device are tried: its token, and a PIN sign-in that names its
    // id.
    for (const reply of [await workspace(token), await signIn(cashier)]) {
      expect(reply).toMatchObject({ status: 401, body: { code: "DEVICE_REVOKED" } });
    }
  });
});

describe("accounts", () => {
  it("changes a PIN to one no colleague has, twice over, and throttles guesses", async () => {
    const { server, signIn, tokenOf } = await pairedDemo();
    const accessToken = await tokenOf(cashier);
    const change = async (newPin: string) =>
      (await call(server, "POST /v1/account-sessions/pin/change", { body: { accessToken, newPin } })).status;
    // The owner's PIN is refused as taken. Repeating 135790 succeeds because the cashier's own PIN
    // doesn't count as a colleague's, and the access token survives the first change.
    expect([await change(owner.pin), await change("135790"), await change("135790")]).toEqual([
      400, 200, 200,
    ]);
    expect((await signIn({ ...cashier, pin: "135790" })).status).toBe(200);

    // The cashier's former PIN is wrong by now, so these are ten failed guesses. The eleventh
    // attempt is throttled with 429 instead of being told that the PIN is wrong.
    for (let guess = 0; guess < 10; guess++) {
      expect((await signIn(cashier)).body.code).toBe("ACCOUNT_VALIDATION_ERROR");
    }
    expect((await signIn(cashier)).status).toBe(429);
  });

  it("imports an unknown restaurant, but never over a known one", async () => {
    const { server, token, deviceId } = await pairedDemo();
    const workspace = (await call(server, "GET /v1/device/workspace", { token })).body;
    const device = { id: deviceId, branchId: DEMO.branchId, name: "PC", platform: "windows" };
    const importInto = (target: StandInServer) =>
      call(target, "POST /v1/local-workspaces/import", {
        body: { actorUserId: owner.id, actorPin: "000000", device, snapshot: { workspace } },
      });
    // This server already holds the restaurant, so the import is refused there; the same body
    // succeeds on an empty server below.
    expect((await importInto(server)).status).toBe(400);

    const fresh = await startTestServer();
    expect((await importInto(fresh)).status).toBe(200);
    // Compares the imported menu items with those of the workspace that was sent, to show that the
    // content arrived and not just the restaurant.
    expect(fresh.records(organizationId, "menu_item")).toHaveLength((workspace.menuItems as Json[]).length);
  });

  it("cuts the other devices off when the owner asks for deletion", async () => {
    const { server, token, tokenOf } = await pairedDemo();
    // A different fingerprint makes this a second device, the one that should lose its access.
    const other = (await pair(server, issueDemoPairingCode(server), "other")).body.session.accessToken;
    const request = async (token: string) =>
      call(server, "POST /v1/account/deletion-requests", { token, body: { source: "in_app" } });
    // The manager's attempt comes first and must have no effect, since the owner signs in on the
    // same device right after.
    expect((await request(await tokenOf(manager))).status).toBe(403);
    expect((await request(await tokenOf(owner))).body.status).toBe("pending");

    expect((await call(server, "GET /v1/sync/status", { token: other })).body.code).toBe("DEVICE_REVOKED");
    // The owner signed in on the first device, so that one stays connected while the other is
    // revoked.
    expect((await call(server, "GET /v1/sync/status", { token })).status).toBe(200);
  });
});
