import { mobileAccessApi } from "@quorvex/contracts/api/mobileAccess";
import { requestsApi } from "@quorvex/contracts/api/requests";
import { LONG_CALL } from "../client.ts";
import { operation, service } from "../service.ts";

export const mobileAccessAPI = {
  ...service(mobileAccessApi),
  inviteLetterPdf: operation(mobileAccessApi.inviteLetterPdf, LONG_CALL),
};

export const requestsAPI = service(requestsApi);
