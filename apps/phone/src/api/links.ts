/*
 * Lists the links discovered for the signed-in person, confirms one of them or leaves a link; both
 * writes are sent again after a lost answer.
 */
import { mobileLinksApi as api } from "@quorvex/contracts/api/mobile/invites";
import type { InviteAnswers } from "@quorvex/contracts/phoneAccess";
import { call, unlessGone } from "./client";

export const getDiscovered = () => call(api.getDiscovered, {});
export const confirmDiscovered = (candidateId: string, answers: InviteAnswers) =>
  call(api.confirmDiscovered, { params: { candidateId }, body: { answers }, ifLost: "sendAgain" });
/**
 * A repeat can find the link gone already, so a 404 counts as having left.
 */
export const leaveLink = (linkId: string) =>
  unlessGone(call(api.leaveLink, { params: { linkId }, ifLost: "sendAgain" }));
