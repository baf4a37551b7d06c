import { mobileMeApi as api } from "@quorvex/contracts/api/mobile/me";
import { stepUp } from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf, sessionOf } from "../access/session.ts";
import { requireAccount } from "../accounts/accounts.ts";
import { listDevices } from "../accounts/devices.ts";
import { AUDIT, audit } from "../accounts/sideEffects.ts";
import { enqueue } from "../export/exportQueue.ts";
import { mobileRouter } from "../frame/router.ts";
import { deleteAccount } from "./deleteAccount.ts";
import {
  deleteDevice,
  emailChangeSent,
  emailChangeStart,
  emailChangeVerify,
  getMe,
  patchMe,
  putPush,
} from "./profile.ts";

export const meRoutes = mobileRouter("/v1/me", {
  logPrefix: "[mobile me] beklenmeyen hata:",
  guards: [mobileAuth],
});
const { answer } = meRoutes;

answer(api.getMe, [], (req) => getMe(accountIdOf(req)));
answer(api.patchMe, [], (req) => patchMe(sessionOf(req), req.body));
answer(api.startEmailChange, [stepUp("email_change")], (req) =>
  emailChangeStart(accountIdOf(req), req.body.newEmail),
);
answer(api.getEmailChange, [], (req) => emailChangeSent(accountIdOf(req)));
answer(api.verifyEmailChange, [], (req) => emailChangeVerify(accountIdOf(req), req.body));

answer(api.getDevices, [], async (req) => ({
  items: await listDevices(accountIdOf(req), sessionOf(req).deviceId),
}));
answer(api.removeDevice, [], (req) => deleteDevice(accountIdOf(req), req.params.id));
answer(api.setPushToken, [], (req) => putPush(sessionOf(req), req.body));

answer(api.requestDataExport, [stepUp("export")], async (req) => {
  const { _id } = await requireAccount(accountIdOf(req));
  await enqueue(String(_id));
  audit(AUDIT.DATA_EXPORT, _id);
  return { status: "queued" } as const;
});
answer(api.deleteAccount, [stepUp("delete_account")], async (req) => {
  await deleteAccount(accountIdOf(req));
  return { deleted: true } as const;
});
