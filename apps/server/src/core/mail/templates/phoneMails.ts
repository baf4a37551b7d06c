/** System mails of the phone app: codes, invitations and notices. */
import { button, codeBlock, hello, labelledList, paragraph } from "./blocks.ts";
import type { Templates } from "./template.ts";

/** Each completes the sentence "Enter this code in the Quorvex app to ...". */
const STEP_UP_PURPOSES = new Map([
  ["email_change", "change your email address"],
  ["export", "export your data"],
  ["delete_account", "delete your account"],
  ["totp_disable", "turn off your authenticator app"],
  ["backup_codes", "create new backup codes"],
  ["viewer_invite", "invite a viewer"],
  ["contact_invite", "invite a viewer"],
  ["permissions", "change a viewer's permissions"],
  ["transfer_start", "start moving your company to another agent"],
  ["transfer_code_revoke", "withdraw your company's transfer code"],
  ["transfer_approve", "approve moving your company to another agent"],
  ["transfer_reject", "decline moving your company to another agent"],
  ["transfer_cancel", "cancel moving your company to another agent"],
  ["transfer_archive_revoke", "end your previous agent's access to its archive"],
]);

/**
 * Variables for each phone mail. `render.ts` merges these keys with those of the account and
 * transfer mails, so they must differ from them.
 */
export interface PhoneMailVars {
  mobile_device_code: { code: string; expiresMinutes: number };
  /**
   * `action` is looked up in `STEP_UP_PURPOSES`. It is a plain string, so the compiler doesn't
   * notice an action that has no entry there.
   */
  mobile_stepup_code: { code: string; action: string; expiresMinutes: number };
  mobile_invite_employee: { name: string; companies: readonly string[]; inviteUrl: string };
  mobile_invite_company: {
    role: "owner" | "viewer";
    companies: readonly string[];
    inviteUrl: string;
  };
  mobile_link_failed: { companyName: string; employeeName: string; reason: "already_linked" };
  mobile_owner_approved: { companyName: string };
  mobile_owner_rejected: { companyName: string };
  mobile_export_ready: { url: string; expiresHours: number };
}

/**
 * The shared part of both code mails. `purpose` must read on after "to", as in "confirm that it is
 * you". `codeBlock` drops everything except letters, digits and hyphens and keeps at most 12
 * characters, so a longer code would arrive cut short. Each caller adds its own closing advice.
 */
function codeMail(purpose: string, code: string, expiresMinutes: number): string[] {
  return [
    hello(),
    paragraph(`Enter this code in the Quorvex app to ${purpose}:`),
    codeBlock(code),
    paragraph(`The code works once, within ${expiresMinutes} minutes. Do not give it to anyone.`),
  ];
}

/**
 * The shared end of both invitations; the caller writes the greeting and says what the app offers.
 * With no companies, `labelledList` gives an empty string, which leaves just a blank line in the
 * HTML, so the list can be empty without harm. "Within 7 days" is fixed wording and no variable
 * feeds it, so it must change together with the real life of the link.
 */
function invitation(companies: readonly string[], inviteUrl: string): string[] {
  return [
    labelledList("This invitation is for:", companies),
    button(inviteUrl, "Accept the invitation"),
    paragraph("Open the link on your phone within 7 days. It is only for you: do not forward it."),
    paragraph("If you were not expecting this invitation, please ignore this email."),
  ];
}

export const PHONE_MAILS: Templates<PhoneMailVars> = {
  mobile_device_code: {
    // The subject leaves the code out because subjects are stored, while the code is listed as
    // secret.
    subject: () => "Your Quorvex verification code",
    body: ({ code, expiresMinutes }) => [
      ...codeMail("confirm that it is you", code, expiresMinutes),
      paragraph("If you did not ask for a code and have a Quorvex account, change your password."),
    ],
    required: ["code"],
    secret: ["code"],
  },
  mobile_stepup_code: {
    subject: () => "Your Quorvex confirmation code",
    // The action "export" gives "Enter this code in the Quorvex app to export your data:". An
    // unknown action falls back to "confirm your request", so the mail still goes out and the
    // internal name never reaches the reader.
    body: ({ code, action, expiresMinutes }) => [
      ...codeMail(STEP_UP_PURPOSES.get(action) ?? "confirm your request", code, expiresMinutes),
      paragraph("If you did not ask for this code, change your password now."),
    ],
    required: ["code"],
    secret: ["code"],
  },
  mobile_invite_employee: {
    subject: () => "See your payslips in the Quorvex app",
    // An empty `name` doesn't stop the mail, because `hello` then writes "Hello,". The link is the
    // one thing it cannot do without.
    body: ({ name, companies, inviteUrl }) => [
      hello(name),
      paragraph(
        "You are invited to the Quorvex app, where you can see your payslips and tax documents on your phone.",
      ),
      ...invitation(companies, inviteUrl),
    ],
    required: ["inviteUrl"],
    secret: ["inviteUrl"],
  },
  mobile_invite_company: {
    subject: () => "Follow your company's payroll in the Quorvex app",
    // `role` changes the opening paragraph and nothing else. Any value other than "owner" gets the
    // viewer text, which promises less.
    body: ({ role, companies, inviteUrl }) => [
      hello(),
      paragraph(
        role === "owner"
          ? "You are invited to the Quorvex app as an owner. You can follow your company's payroll and send requests to your payroll team."
          : "You are invited to the Quorvex app as a viewer. You can see the parts of the company's payroll that are shared with you.",
      ),
      ...invitation(companies, inviteUrl),
    ],
    required: ["inviteUrl"],
    secret: ["inviteUrl"],
  },
  mobile_link_failed: {
    subject: () => "Your Quorvex invitation could not be accepted",
    // Nothing is required here, since both names have a fallback: an empty `employeeName` gives
    // "Hello," and an empty `companyName` becomes "your employer". The mail tells the employee
    // about the attempt, so missing details should not hold it back.
    body: ({ companyName, employeeName }) => [
      hello(employeeName),
      paragraph(
        `Someone tried to accept your invitation from ${companyName || "your employer"}, but your record is already linked to another Quorvex account. Nothing was changed.`,
      ),
      paragraph(
        "If you have an account already, sign in with that one. Otherwise please tell your employer or payroll team straight away.",
      ),
    ],
    required: [],
  },
  mobile_owner_approved: {
    subject: () => "Your owner access in Quorvex is approved",
    // `companyName` has no fallback in this sentence, so it is required. The rejection below
    // follows the same rule.
    body: ({ companyName }) => [
      hello(),
      paragraph(`Your access to ${companyName} as an owner has been approved.`),
      paragraph("Open the Quorvex app to see the company's payroll."),
    ],
    required: ["companyName"],
  },
  mobile_owner_rejected: {
    subject: () => "Your owner access in Quorvex was not approved",
    body: ({ companyName }) => [
      hello(),
      paragraph(`We could not approve your access to ${companyName} as an owner.`),
      paragraph("If you think this is a mistake, please contact the company's payroll team."),
    ],
    required: ["companyName"],
  },
  mobile_export_ready: {
    subject: () => "Your Quorvex data is ready to download",
    // The link is described as working for a number of hours, not once, so whoever holds it can
    // use it until then. That is why `url` is secret and the text warns against forwarding.
    body: ({ url, expiresHours }) => [
      hello(),
      paragraph("The copy of your data that you asked for is ready."),
      button(url, "Download my data"),
      paragraph(
        `The link works for ${expiresHours} hours. Anyone who has it can download your data, so do not forward this email.`,
      ),
      paragraph("If you did not ask for this, change your password now."),
    ],
    required: ["url"],
    secret: ["url"],
  },
};
