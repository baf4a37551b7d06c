import { mobileTransfersApi as api } from "@quorvex/contracts/api/mobile/transfers";
import { call } from "./client";

export const getAgent = (linkId: string) => call(api.getAgent, { query: { linkId } });
export const listTransfers = (linkId: string) => call(api.listTransfers, { query: { linkId } });
export const getTransfer = (linkId: string, id: string) =>
  call(api.getTransfer, { params: { id }, query: { linkId } });
export const startTransfer = (
  linkId: string,
  start: { toAgentCode: string; note?: string },
  stepUpToken: string,
) => call(api.startTransfer, { body: { linkId, ...start }, stepUpToken });
export const createTransferCode = (linkId: string, stepUpToken: string) =>
  call(api.createTransferCode, { body: { linkId }, stepUpToken });
export const lookupAgent = (linkId: string, code: string) =>
  call(api.lookupAgent, { body: { linkId, code }, changesNothing: true });
export const revokeTransferCode = (linkId: string, stepUpToken: string) =>
  call(api.revokeTransferCode, { body: { linkId }, stepUpToken });
export const approveTransfer = (linkId: string, id: string, stepUpToken: string) =>
  call(api.approveTransfer, { params: { id }, body: { linkId }, stepUpToken });
export const rejectTransfer = (linkId: string, id: string, reason: string, stepUpToken: string) =>
  call(api.rejectTransfer, { params: { id }, body: { linkId, reason }, stepUpToken });
export const cancelTransfer = (linkId: string, id: string, stepUpToken: string) =>
  call(api.cancelTransfer, { params: { id }, body: { linkId }, stepUpToken });
export const endArchiveAccess = (linkId: string, id: string, stepUpToken: string) =>
  call(api.endArchiveAccess, { params: { id }, body: { linkId }, stepUpToken });
