/** The phone's side of service requests. What a link may open, see and answer is decided in `services/requests`. */
import { mobileRequestsApi as api } from "@quorvex/contracts/api/mobile/requests";
import { STAFF_CHANGE_KINDS } from "@quorvex/contracts/serviceRequest";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import { payloadOf } from "@quorvex/rules/phone/mobilePolicy";
import { isSameId } from "../../../platform/database/recordId.ts";
import { oneOf } from "../../../platform/oneOf.ts";
import { Files } from "../../../records/documents/files.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { PERMISSION_DENIED, PhoneError } from "../../services/phoneError.ts";
import {
  getForClient,
  listForClient,
  reopen,
  withdraw,
} from "../../services/requests/clientRequests.ts";
import { createRequest, findRepeated } from "../../services/requests/createRequest.ts";
import { addMessage } from "../../services/requests/messages.ts";
import { scopeFor } from "../../services/requests/scope.ts";
import { requireLink } from "../access/guards.ts";
import { mobileAuth } from "../access/mobileAuth.ts";
import { accountIdOf, linkOf } from "../access/session.ts";
import { idIn } from "../frame/input.ts";
import { limiters, limitRequests, limitStaffChanges } from "../frame/rateLimits.ts";
import { found } from "../frame/refusals.ts";
import { mobileRouter } from "../frame/router.ts";
import { uploads } from "../mainApiCalls.ts";

export const requestRoutes = mobileRouter("/v1/requests", {
  logPrefix: "[mobile requests]",
  guards: [mobileAuth, requireLink(undefined, ["body", "query"])],
});
const { answer } = requestRoutes;
const requestOf = (req: { params: { id: string } }) => ({
  link: linkOf(req),
  requestId: req.params.id,
});

answer(api.listRequests, [], async (req) => ({
  items: await listForClient({ link: linkOf(req), status: req.query.status }),
}));
answer(api.createRequest, [], async (req) => {
  const input = { ...req.body, link: linkOf(req) };
  const limit = oneOf(STAFF_CHANGE_KINDS, input.kind) ? limitStaffChanges : limitRequests;
  return (await findRepeated(input)) ?? limit(accountIdOf(req), () => createRequest(input));
});
answer(api.getRequest, [], (req) => getForClient(requestOf(req)));
answer(api.replyRequest, [limiters.requestReplies], (req) => {
  const { link, requestId } = requestOf(req);
  const { text, attachmentIds, clientId } = req.body;
  return addMessage({
    requestId,
    scope: scopeFor({ link }),
    authorKind: "client",
    actorLink: link,
    text,
    attachmentIds,
    clientId,
  });
});
answer(api.withdrawRequest, [], async (req) => ({ request: await withdraw(requestOf(req)) }));
answer(api.reopenRequest, [limiters.requestReplies], (req) =>
  reopen({ ...requestOf(req), text: req.body.text, clientId: req.body.clientId }),
);

answer(api.presignAttachment, [limiters.uploadPresign], (req) =>
  uploads.presign(linkOf(req), "request_attachment", req.body),
);
answer(api.completeAttachment, [limiters.mainApi], (req) =>
  uploads.complete(linkOf(req), req.params.fileId),
);
answer(api.attachmentUrl, [limiters.mainApi], async (req) => {
  const link = linkOf(req);
  const fileId = idIn(req.params.fileId).toLowerCase();
  const request = await getForClient(requestOf(req));
  const attached = [request, ...request.thread].flatMap(({ attachments }) => attachments);
  found(attached.find((attachment) => isSameId(attachment.fileId, fileId)));
  if (payloadOf(request, "starter")?.p45FileId?.toLowerCase() === fileId)
    await assertMayOpenP45(link, fileId);
  return uploads.downloadUrl(link, fileId);
});

/** A P45 shows the previous pay and tax, which the request itself hides. */
async function assertMayOpenP45(link: MobileLink, fileId: string): Promise<void> {
  const key = "view.requestAmounts";
  if (hasPermission(link, key)) return;
  if (!(await Files.exists({ _id: fileId, ownerId: link.accountId })))
    throw new PhoneError(PERMISSION_DENIED, { key });
}
