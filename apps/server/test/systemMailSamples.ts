/** Realistic variables for every system mail. */
import type { SystemMailVars } from "../src/core/mail/mailService.ts";

/** Every link holds this token, and every code is this code. */
export const SAMPLE_TOKEN = "Zk3vQ9sLw2XbT7mYp4RcN8dHf6JgA1uE";
export const SAMPLE_CODE = "482913";

const url = `https://documents.quorvex.example/open#t=${SAMPLE_TOKEN}`;
const at = new Date("2026-10-26T14:05:00Z");
const firstName = "Priya";
const ref = "TR-7K2M9Q";
const companyName = "Harbour <Joinery> & Sons";
const accountName = "Shah & Partners";
const code = { code: SAMPLE_CODE, expiresMinutes: 10 };

export const SYSTEM_MAIL_SAMPLES: SystemMailVars = {
  "email-verify": { firstName, verifyUrl: url, expiresHours: 24 },
  "welcome-account": { firstName, accountType: "agent", loginEmail: "priya@example.com" },
  "password-reset": { firstName: "", resetUrl: url, expiresMinutes: 30 },
  "address-taken": { firstName, resetUrl: url, expiresMinutes: 30 },
  "member-added": { firstName, officeName: accountName, resetUrl: url, expiresDays: 7 },
  "password-changed": { firstName, changedAt: at, byAgent: false },
  "support-reply": {
    firstName,
    ticketNo: "T-1042",
    subject: "FPS rejected",
    message: `The PAYE reference of ${companyName} has a typing error.\n\nPlease correct it and send again.`,
    closed: false,
  },
  "smtp-disabled-notice": { accountName, lastError: "The server did not answer in time" },
  "smtp-test": { accountName, host: "mail.shah.example", testedAt: at },
  "transfer-request": { firstName, ref, counterpartOffice: accountName, deadline: at, companyName },
  "transfer-closed": { firstName, ref, outcome: "rejected", reason: "" },
  "transfer-blocked": {
    firstName,
    ref,
    items: ["FPS_OVERDUE_UNSENT", "FPS_OVERDUE_UNSENT", "OPEN_HMRC_RESPONSE", "NEW_CODE"],
  },
  "transfer-completed": {
    firstName,
    ref,
    companyName,
    fromOffice: "Northgate Payroll",
    toOffice: accountName,
    completedAt: at,
    todo: ["Ask the client to authorise you with HMRC.", "Review the unsent pay run."],
  },
  "transfer-admin-queue": { ref, reason: "from_agent_silent" },
  mobile_device_code: code,
  mobile_stepup_code: { ...code, action: "delete_account" },
  mobile_invite_employee: { name: "Tom Walker", companies: [companyName], inviteUrl: url },
  mobile_invite_company: { role: "viewer", companies: [companyName, "Mill Ltd"], inviteUrl: url },
  mobile_link_failed: { companyName, employeeName: "", reason: "already_linked" },
  mobile_owner_approved: { companyName },
  mobile_owner_rejected: { companyName },
  mobile_export_ready: { url, expiresHours: 24 },
};
