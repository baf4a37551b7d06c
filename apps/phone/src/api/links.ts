import { mobileLinksApi as api } from "@quorvex/contracts/api/mobile/invites";
import type { InviteAnswers } from "@quorvex/contracts/phoneAccess";
import { call } from "./client";

export const getDiscovered = () => call(api.getDiscovered, {});
export const confirmDiscovered = (candidateId: string, answers: InviteAnswers) =>
  call(api.confirmDiscovered, { params: { candidateId }, body: { answers } });
export const leaveLink = (linkId: string) => call(api.leaveLink, { params: { linkId } });
