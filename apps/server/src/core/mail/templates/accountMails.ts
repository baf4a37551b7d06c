/** System mails about a desktop account: sign-in, support and the account's own mail server. */
import type { OwnerType } from "@quorvex/contracts/account";
import { button, fmtDate, hello, paragraph, quotation } from "./blocks.ts";
import type { Templates } from "./template.ts";

/**
 * Maps each template key to the values its subject and body may read. `Templates<AccountMailVars>`
 * then makes the compiler ask for one template per key, so a key added here without an entry in
 * `ACCOUNT_MAILS` is a type error. The types do not stop an empty string: a value that must not be
 * empty also has to stand in the template's `required` list.
 */
export interface AccountMailVars {
  "email-verify": { firstName: string; verifyUrl: string; expiresHours: number };
  "welcome-account": { firstName: string; accountType: OwnerType; loginEmail: string };
  "password-reset": { firstName: string; resetUrl: string; expiresMinutes: number };
  /** For whoever registers an address that has an account. */
  "address-taken": { firstName: string; resetUrl: string; expiresMinutes: number };
  "member-added": { firstName: string; officeName: string; resetUrl: string; expiresDays: number };
  "password-changed": {
    firstName: string;
    changedAt: Date;
    /** The account owner set the password of a team member. */
    byAgent: boolean;
    /**
     * Optional even when `byAgent` is true. If it is missing or empty, the mail says "The owner of
     * your account" instead.
     */
    agentName?: string;
  };
  "support-reply": {
    firstName: string;
    ticketNo: string;
    subject: string;
    message: string;
    closed: boolean;
  };
  "smtp-disabled-notice": { accountName: string; lastError: string };
  "smtp-test": { accountName: string; host: string; testedAt: Date };
}

/**
 * Number and unit come in together, so "30 minutes" and "7 days" fit the same sentence. It suits
 * links for choosing a password, because it sends the reader to "Forgot password" for a new one.
 * The verification mail words its own line without that hint.
 */
function linkLife(time: string): string {
  return paragraph(
    `The link works once, within ${time}. If it has expired, ask for a new one with “Forgot password” on the sign-in screen.`,
  );
}

/**
 * `render.ts` spreads this table together with the transfer and phone tables, and there a later
 * table wins, so a key used here must not be used in those. The block functions escape what they
 * are given. Variables therefore go in raw; escaping them here as well would show the reader
 * `&amp;` instead of `&`.
 */
export const ACCOUNT_MAILS: Templates<AccountMailVars> = {
  "email-verify": {
    subject: () => "Confirm your email address for Quorvex",
    // `verifyUrl` is required, because an empty one would leave a button that leads nowhere, and
    // secret, so that `secretVars` reports it to whoever stores or logs the variables.
    body: ({ firstName, verifyUrl, expiresHours }) => [
      hello(firstName),
      paragraph("Please confirm that this is your email address. After that you can sign in."),
      button(verifyUrl, "Confirm my email address"),
      paragraph(`The link works once, within ${expiresHours} hours.`),
      paragraph("If you did not create a Quorvex account, please ignore this email."),
    ],
    required: ["verifyUrl"],
    secret: ["verifyUrl"],
  },
  "welcome-account": {
    subject: () => "Welcome to Quorvex",
    // `accountType` is printed as it stands in the middle of a sentence, so its values are words
    // that the reader sees.
    body: ({ firstName, accountType, loginEmail }) => [
      hello(firstName),
      paragraph(`Your email address is confirmed and your ${accountType} account is ready.`),
      paragraph(`Sign in to the Quorvex application as ${loginEmail} with your password.`),
    ],
    required: ["accountType", "loginEmail"],
  },
  "password-reset": {
    subject: () => "Choose your Quorvex password",
    body: ({ firstName, resetUrl, expiresMinutes }) => [
      hello(firstName),
      paragraph("Use this link to choose a new password for your Quorvex account."),
      button(resetUrl, "Choose a password"),
      linkLife(`${expiresMinutes} minutes`),
      paragraph("If you did not ask for this, please ignore this email."),
    ],
    required: ["resetUrl"],
    secret: ["resetUrl"],
  },
  "address-taken": {
    subject: () => "You already have a Quorvex account",
    // Takes the same variables as "password-reset" and offers the same button. The words around it
    // differ because this reader tried to register and did not ask for a reset.
    body: ({ firstName, resetUrl, expiresMinutes }) => [
      hello(firstName),
      paragraph(
        "This address has a Quorvex account already. Sign in, or use this link to choose a new password.",
      ),
      button(resetUrl, "Choose a password"),
      linkLife(`${expiresMinutes} minutes`),
      paragraph("If you did not try to register, please ignore this email."),
    ],
    required: ["resetUrl"],
    secret: ["resetUrl"],
  },
  "member-added": {
    subject: () => "Join your team in Quorvex",
    // `officeName` opens a sentence and has no fallback, so it is required along with the link.
    body: ({ firstName, officeName, resetUrl, expiresDays }) => [
      hello(firstName),
      paragraph(
        `${officeName} has added you to its team in Quorvex. Use this link to choose your password.`,
      ),
      button(resetUrl, "Choose a password"),
      linkLife(`${expiresDays} days`),
    ],
    required: ["officeName", "resetUrl"],
    secret: ["resetUrl"],
  },
  "password-changed": {
    subject: () => "Your Quorvex password was changed",
    // `byAgent` chooses between two accounts of the same event. When it is true, the reader
    // doesn't know the new password yet and is told whom to ask. `changedAt` appears in both
    // versions, which is why it is the one required value.
    body: ({ firstName, changedAt, byAgent, agentName }) => [
      hello(firstName),
      paragraph(
        byAgent
          ? `${agentName || "The owner of your account"} set a new password for you on ${fmtDate(changedAt)}. Ask them for it; you will choose your own when you sign in.`
          : `The password of your Quorvex account was changed on ${fmtDate(changedAt)}.`,
      ),
      paragraph(
        "If you did not expect this, use “Forgot password” on the sign-in screen now to choose a new one.",
      ),
    ],
    required: ["changedAt"],
  },
  "support-reply": {
    subject: ({ ticketNo }) => `Quorvex Support has answered ticket ${ticketNo}`,
    // The ticket's own subject stays in the body, and the mail's subject line names just the
    // ticket number. `message` goes through `quotation`, which escapes it and keeps its line
    // breaks.
    body: ({ firstName, ticketNo, subject, message, closed }) => [
      hello(firstName),
      paragraph(`Here is our answer to your ticket ${ticketNo}, “${subject}”:`),
      quotation(message),
      paragraph(
        closed
          ? "This ticket is now closed. If you need more help, open Support in Quorvex."
          : "To reply, open the ticket under Support in Quorvex.",
      ),
    ],
    required: ["ticketNo"],
  },
  "smtp-disabled-notice": {
    subject: () => "Your email server needs attention",
    // Greets without a name, since the variables hold an account and no person. "Three times in a
    // row" is fixed wording, so it has to agree with the rule that switches the server off.
    body: ({ accountName, lastError }) => [
      hello(),
      paragraph(
        `The email server of ${accountName} failed three times in a row, so Quorvex has stopped using it. The last error was: ${lastError}.`,
      ),
      paragraph(
        "New emails are sent through Quorvex for now. The emails that failed were not delivered, so please send them again.",
      ),
      paragraph(
        "To use your own server again, check its details in Settings and run the connection test.",
      ),
    ],
    required: ["accountName", "lastError"],
  },
  "smtp-test": {
    subject: () => "Your email server works with Quorvex",
    body: ({ accountName, host, testedAt }) => [
      hello(),
      paragraph(`Quorvex sent this test message through ${host} on ${fmtDate(testedAt)}.`),
      paragraph(
        `While this server is switched on in Settings, it sends the payslips and documents that ${accountName} shares by email.`,
      ),
    ],
    required: ["accountName", "host"],
  },
};
