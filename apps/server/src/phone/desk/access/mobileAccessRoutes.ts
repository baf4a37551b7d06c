/** `/mobile-access`: the desktop decides who may use the phone app. */
import { mobileAccessApi } from "@quorvex/contracts/api/mobileAccess";
import type { RequestHandler } from "express";
import { accountOfCaller } from "../../../core/audit/actor.ts";
import { createSendLimiter } from "../../../documents/email/mailHandler.ts";
import { sendPdf } from "../../../documents/sendDownload.ts";
import { codeOf } from "../../../platform/log.ts";
import { featureRouter } from "../../../platform/requests/routes.ts";
import { inviteUrl } from "../../services/invitations/inviteUrl.ts";
import { findLiveGroupByToken } from "../../services/invitations/resolveInvite.ts";
import { PhoneError } from "../../services/phoneError.ts";
import { BAD_REQUEST, failWith, phoneHandler, SERVER_ERROR } from "../phoneHandler.ts";
import { deleteLink, getCompany, putLinkPermissions, putSettings } from "./companyAccess.ts";
import { inviteContact, relatedContacts } from "./contactInvitations.ts";
import {
  getEmployeeAccess,
  inviteEmployee,
  inviteEmployees,
  isLetter,
  relatedEmployees,
} from "./employeeAccess.ts";
import { inviteLetterPdf } from "./inviteLetterPdf.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

/** Well below what a QR code can hold. */
const MAX_URL_LENGTH = 500;

/** A letter can carry only the QR code of our own invitation pages. */
function isInviteUrl(url: unknown): url is string {
  // The prefix is whatever inviteUrl builds for an empty token, so this check follows the
  // configured address. As a type guard it also lets printLetter treat the body's address as a
  // string afterwards.
  return typeof url === "string" && url.startsWith(inviteUrl("")) && url.length <= MAX_URL_LENGTH;
}

/**
 * Prints a letter from what the desktop sends. The code, name and companies come from the request,
 * but the expiry date is looked up on the server and is not accepted from the body.
 */
const printLetter = phoneHandler<typeof mobileAccessApi.inviteLetterPdf>(
  "mobile-access/invite-letter/pdf",
  async (req, res) => {
    const { body } = req;
    const code = trimmed(body.code);
    if (!code || !isInviteUrl(body.url)) throw new PhoneError(BAD_REQUEST);
    // Anything but a list counts as no companies, and entries that aren't strings are dropped
    // instead of refusing the letter: ["A", 5] prints only A.
    const companies = Array.isArray(body.companies)
      ? body.companies.filter((name) => typeof name === "string")
      : [];
    // Cuts the prefix off by its length, which is right only because isInviteUrl has already found
    // that prefix at the start. What remains is the token. If no live group has it, the expiry
    // date stays undefined and the letter is printed without that sentence.
    const found = await findLiveGroupByToken(body.url.slice(inviteUrl("").length));
    const letter = {
      code,
      url: body.url,
      name: trimmed(body.name),
      companies,
      expiresAt: found?.group.expiresAt,
    };
    const { buffer, filename } = await inviteLetterPdf(letter, await accountOfCaller(req));
    sendPdf(res, buffer, filename);
  },
  // An error's message could quote the code or the address.
  failWith(SERVER_ERROR, codeOf),
);

/** Not `sendLimiter`: somebody who invites many can still send a payslip. */
const inviteLimiter = createSendLimiter("invitations");
/**
 * A letter leaves the server without a mail, so it must not use up the sender's limit or be
 * stopped by it. The choice rests on the request's body, which must therefore be parsed before
 * this runs.
 */
const unlessLetter: RequestHandler = (req, res, next) =>
  isLetter(req.body as object) ? next() : inviteLimiter(req, res, next);

export const mobileAccessRoutes = featureRouter("/mobile-access");
mobileAccessRoutes.serve(mobileAccessApi.getEmployeeAccess, getEmployeeAccess);
mobileAccessRoutes.serve(mobileAccessApi.relatedEmployees, relatedEmployees);
// This route can answer with a mail or a letter, so it takes the conditional limiter. The limiter
// has to stand before the handler, or the invitation would be made before it could be refused.
mobileAccessRoutes.serve(mobileAccessApi.inviteEmployee, unlessLetter, inviteEmployee);
// One request takes one place in the limiter, however many employees it names. The daily count is
// what looks at the number of people.
mobileAccessRoutes.serve(mobileAccessApi.inviteEmployees, inviteLimiter, inviteEmployees);
mobileAccessRoutes.serve(mobileAccessApi.getCompany, getCompany);
mobileAccessRoutes.serve(mobileAccessApi.putSettings, putSettings);
mobileAccessRoutes.serve(mobileAccessApi.relatedContacts, relatedContacts);
// Uses the same limiter object as the employee routes, so a user's requests to all three add up.
mobileAccessRoutes.serve(mobileAccessApi.inviteContact, inviteLimiter, inviteContact);
mobileAccessRoutes.serve(mobileAccessApi.putLinkPermissions, putLinkPermissions);
mobileAccessRoutes.serve(mobileAccessApi.deleteLink, deleteLink);
mobileAccessRoutes.serve(mobileAccessApi.inviteLetterPdf, printLetter);
