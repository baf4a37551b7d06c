import type { StatutoryLeaveType } from "./employee.ts";
import type { PublicLinkKind } from "./publicLink.ts";

/**
 * The actions of the audit log. Clients choose a row's text and icon by these values, so a stored value must
 * never change. The part before the first dot decides the category.
 */
export const ACTIONS = {
  AUTH_EMAIL_VERIFIED: "auth.email.verified",
  AUTH_EMAIL_VERIFY_SENT: "auth.email.link-sent",
  AUTH_LOGOUT: "auth.logout",
  AUTH_PASSWORD_CHANGED: "auth.password.changed",
  AUTH_PASSWORD_RESET: "auth.password.reset",
  AUTH_PASSWORD_RESET_REQUESTED: "auth.password.reset-requested",
  AUTH_UNVERIFIED_ACCOUNT_DELETED: "auth.unverified-account.deleted",

  BENEFIT_CREATED: "benefit.created",
  BENEFIT_DELETED: "benefit.deleted",
  BENEFIT_UPDATED: "benefit.updated",

  COMPANY_ARCHIVE_READ: "company.archive.opened",
  COMPANY_ARCHIVE_REVOKED: "company.archive.revoked",
  COMPANY_CREATED: "company.created",
  COMPANY_DELETED: "company.deleted",
  COMPANY_HOLIDAY_YEAR_UPDATED: "company.holiday-year.updated",
  COMPANY_NI_ASSOCIATION_UPDATED: "company.ni-association.updated",
  COMPANY_PAYROLL_ID_SETTINGS_UPDATED: "company.payroll-id-settings.updated",
  COMPANY_PENSION_SCHEME_UPDATED: "company.pension-scheme.updated",
  COMPANY_SCHEME_CEASED_RESET: "company.scheme-ceased.reset",
  COMPANY_SCHEME_CEASED_UPDATED: "company.scheme-ceased.updated",
  COMPANY_STATUS_CHANGED: "company.status.changed",
  COMPANY_UPDATED: "company.updated",

  COMPANY_TRANSFER_ACCEPTED: "company.transfer.accepted",
  COMPANY_TRANSFER_APPROVED: "company.transfer.approved",
  COMPANY_TRANSFER_BLOCKED: "company.transfer.blocked",
  COMPANY_TRANSFER_CANCELLED: "company.transfer.cancelled",
  COMPANY_TRANSFER_CLAIM_BAN: "company.transfer.claim-banned",
  COMPANY_TRANSFER_CODE_CREATED: "company.transfer-code.created",
  COMPANY_TRANSFER_COMPLETED: "company.transfer.completed",
  COMPANY_TRANSFER_DISPUTED: "company.transfer.disputed",
  COMPANY_TRANSFER_DRAFTED: "company.transfer.drafted",
  COMPANY_TRANSFER_EXPIRED: "company.transfer.expired",
  COMPANY_TRANSFER_REJECTED: "company.transfer.rejected",
  COMPANY_TRANSFER_REQUESTED: "company.transfer.requested",
  COMPANY_TRANSFER_REVERT_REQUESTED: "company.transfer.revert-requested",
  COMPANY_TRANSFER_REVERTED: "company.transfer.reverted",

  DOCUMENT_ARCHIVED: "document.archived",
  DOCUMENT_CLIENT_VISIBILITY: "document.client-visibility.changed",
  DOCUMENT_CLONED: "document.cloned",
  DOCUMENT_CREATED: "document.created",
  DOCUMENT_DELETED: "document.deleted",
  DOCUMENT_FINALIZED: "document.finalized",
  DOCUMENT_FOLDER_MOVED: "document.folder.moved",
  DOCUMENT_SHARED: "document.shared",
  DOCUMENT_UNSHARED: "document.unshared",
  DOCUMENT_UPDATED: "document.updated",

  FOLDER_CREATED: "folder.created",
  FOLDER_DELETED: "folder.deleted",
  FOLDER_SHARED: "folder.shared",
  FOLDER_UNSHARED: "folder.unshared",
  FOLDER_UPDATED: "folder.updated",

  EMAIL_FAILED: "email.failed",
  EMAIL_RETRIED: "email.retried",
  EMAIL_SENT: "email.sent",

  EMAIL_TEMPLATE_CREATED: "email.template.created",
  EMAIL_TEMPLATE_DELETED: "email.template.deleted",
  EMAIL_TEMPLATE_UPDATED: "email.template.updated",

  EMPLOYEE_CREATED: "employee.created",
  EMPLOYEE_DELETED: "employee.deleted",
  EMPLOYEE_DELETE_REJECTED: "employee.deletion.rejected",
  EMPLOYEE_DELETE_REQUESTED: "employee.deletion.requested",
  EMPLOYEE_LEAVER_CANCELLED: "employee.leaver.cancelled",
  EMPLOYEE_MARKED_LEAVER: "employee.leaver.marked",
  EMPLOYEE_NI_AGGREGATION_UPDATED: "employee.ni-aggregation.updated",
  EMPLOYEE_PAYROLL_ID_CHANGED: "employee.payroll-id.changed",
  EMPLOYEE_PAYROLL_ID_NOT_RECEIVED: "employee.payroll-id.not-received",
  EMPLOYEE_PAY_FREQUENCY_CHANGED: "employee.pay-frequency.changed",
  EMPLOYEE_RESTORED: "employee.restored",
  EMPLOYEE_UPDATED: "employee.updated",

  EMPLOYEE_AUTO_PENSION_PAID_UPDATED: "employee.auto-pension-paid.updated",
  EMPLOYEE_CARS_UPDATED: "employee.car-benefits.updated",
  EMPLOYEE_DIRECTOR_UPDATED: "employee.director-settings.updated",
  EMPLOYEE_FLEXIBLE_PAYMENTS_UPDATED: "employee.flexible-pension-payments.updated",
  EMPLOYEE_LUMP_SUMS_UPDATED: "employee.trivial-commutation-payments.updated",
  EMPLOYEE_PARTNER_UPDATED: "employee.partner-details.updated",
  EMPLOYEE_PENSION_UPDATED: "employee.pension-settings.updated",
  EMPLOYEE_VANS_UPDATED: "employee.company-vans.updated",
  EMPLOYEE_WORKING_DAYS_UPDATED: "employee.working-days.updated",

  ADOPTION_PAY_UPDATED: "employee.statutory-adoption-pay.updated",
  BEREAVEMENT_PAY_UPDATED: "employee.statutory-parental-bereavement-pay.updated",
  MATERNITY_PAY_UPDATED: "employee.statutory-maternity-pay.updated",
  NEONATAL_CARE_PAY_UPDATED: "employee.statutory-neonatal-care-pay.updated",
  PATERNITY_PAY_UPDATED: "employee.statutory-paternity-pay.updated",
  SICK_PAY_UPDATED: "employee.statutory-sick-pay.updated",

  EPS_ACCEPTED: "eps.accepted",
  EPS_CREATED: "eps.created",
  EPS_FAILED: "eps.failed",
  EPS_REJECTED: "eps.rejected",
  EPS_SETTINGS_UPDATED: "eps.settings.updated",
  EPS_SUBMITTED: "eps.submitted",
  FPS_ACCEPTED: "fps.accepted",
  FPS_FAILED: "fps.failed",
  FPS_REJECTED: "fps.rejected",
  FPS_SUBMITTED: "fps.submitted",

  EVENT_CREATED: "event.created",
  EVENT_DELETED: "event.deleted",
  EVENT_MOVED: "event.moved",
  EVENT_NOTE_ADDED: "event.note.added",
  EVENT_NOTE_DELETED: "event.note.deleted",
  EVENT_UPDATED: "event.updated",

  FILE_CLIENT_VISIBILITY: "file.client-visibility.changed",
  FILE_DELETED: "file.deleted",
  FILE_DOWNLOADED: "file.downloaded",
  FILE_QUOTA_EXCEEDED: "file.quota.exceeded",
  FILE_RENAMED: "file.renamed",
  FILE_SHARED: "file.shared",
  FILE_UNSHARED: "file.unshared",
  FILE_UPLOADED: "file.uploaded",
  FILE_UPLOAD_FAILED: "file.upload.failed",

  FILE_FOLDER_CREATED: "file.folder.created",
  FILE_FOLDER_DELETED: "file.folder.deleted",
  FILE_FOLDER_MOVED: "file.folder.moved",
  FILE_FOLDER_UPDATED: "file.folder.updated",

  MAIL_SMTP_DELETED: "settings.mail-server.deleted",
  MAIL_SMTP_DISABLED: "settings.mail-server.disabled",
  MAIL_SMTP_ENABLED: "settings.mail-server.enabled",
  MAIL_SMTP_TESTED: "settings.mail-server.tested",
  MAIL_SMTP_UPDATED: "settings.mail-server.updated",

  MOBILE_CONTACT_REMOVED: "mobile.contact.removed",
  MOBILE_OWNER_APPROVED: "mobile.owner.approved",
  MOBILE_OWNER_REJECTED: "mobile.owner.rejected",
  MOBILE_PERMISSIONS_CHANGED: "mobile.permissions.changed",

  MODULE_ACTIVATED: "module.activated",

  NOTE_CREATED: "note.created",
  NOTE_DELETED: "note.deleted",
  NOTE_UPDATED: "note.updated",

  P45_EMAIL_SHARED: "employee.p45.shared",
  P45_GENERATED: "employee.p45.generated",
  P60_EMAIL_SHARED: "employee.p60.shared",
  P60_GENERATED: "employee.p60.generated",

  PAYROLL_BATCH_COMPLETED: "payroll.batch.completed",
  PAYROLL_BATCH_CREATED: "payroll.batch.created",
  PAYROLL_BATCH_DISCARDED: "payroll.batch.discarded",
  PAYROLL_BATCH_FINAL_SUBMISSION: "payroll.batch.final-submission",
  PAYROLL_BATCH_PAYSLIP_HTML: "payroll.batch.payslip-html",
  PAYROLL_BATCH_REVALIDATED: "payroll.batch.revalidated",
  PAYROLL_BATCH_STUCK_ABANDON: "payroll.batch.stuck.abandon",
  PAYROLL_BATCH_STUCK_RECEIVED: "payroll.batch.stuck.received",
  PAYROLL_BATCH_STUCK_RESEND: "payroll.batch.stuck.resend",
  PAYROLL_CREATED: "payroll.created",
  PAYROLL_HOLIDAY_HISTORY_IMPORTED: "payroll.holiday-history.imported",
  PAYROLL_HOLIDAY_PLAN_UPDATED: "payroll.holiday-plan.updated",
  PAYROLL_TIMESHEET_APPLIED: "payroll.timesheet.applied",
  PAYROLL_TIMESHEET_DISCARDED: "payroll.timesheet.discarded",
  PAYROLL_TIMESHEET_MAPPING_DELETED: "payroll.timesheet-mapping.deleted",
  PAYROLL_TIMESHEET_MAPPING_RENAMED: "payroll.timesheet-mapping.renamed",
  PAYROLL_TIMESHEET_PREVIEWED: "payroll.timesheet.previewed",
  PAYROLL_TIMESHEET_UPLOADED: "payroll.timesheet.uploaded",

  PAYRUN_EMAIL_SHARED: "payroll.batch.shared",
  PAYRUN_PUBLISHED: "payroll.batch.published",
  PAYRUN_PUBLISH_HOLD: "payroll.publication.held",
  PAYRUN_PUBLISH_RELEASE: "payroll.publication.released",
  PAYSLIP_EMAIL_SHARED: "payroll.payslip.shared",
  PAYSLIP_PUBLIC_LINK_GENERATED: "payroll.payslip-link.generated",
  PAYSLIP_PUBLIC_LINK_REVOKED: "payroll.payslip-link.revoked",

  PENSION_BATCH_PAYMENT_MADE: "pension.batch-payment.made",
  PENSION_PAYMENT_MADE: "pension.payment.made",

  SUPPORT_TICKET_CLOSED: "support.ticket.closed",
  SUPPORT_TICKET_CREATED: "support.ticket.created",
  SUPPORT_TICKET_REPLIED: "support.ticket.replied",
  SUPPORT_TICKET_STATUS_CHANGED: "support.ticket-status.changed",

  TASK_CANCELED: "task.canceled",
  TASK_COMMENT_ADDED: "task.comment.added",
  TASK_COMMENT_DELETED: "task.comment.deleted",
  TASK_CREATED: "task.created",
  TASK_DELETED: "task.deleted",
  TASK_STATUS_CHANGED: "task.status.changed",
  TASK_UPDATED: "task.updated",

  TEAM_COMPANY_ASSIGNED: "team.company.assigned",
  TEAM_PASSWORD_CHANGED_BY_AGENT: "team.password.changed-by-agent",
  TEAM_PASSWORD_CHANGED_BY_SELF: "team.password.changed-by-self",
  TEAM_REMOVED: "team.removed",
  TEAM_REMOVED_WITH_TRANSFER: "team.removed-with-transfer",
} as const;

/** What a phone account does to itself. No desktop lists these rows, so they have no titles. */
export const PHONE_ACCOUNT_ACTIONS = {
  LOGIN: "mobile.login",
  LOGIN_FAILED: "mobile.login-failed",
  DEVICE_ADDED: "mobile.device-added",
  DEVICE_REVOKED: "mobile.device-revoked",
  TOKEN_REUSE: "mobile.token-reuse",
  MFA_ENABLED: "mobile.mfa-enabled",
  MFA_DISABLED: "mobile.mfa-disabled",
  STEPUP: "mobile.step-up",
  PASSWORD_CHANGED: "mobile.password-changed",
  DATA_EXPORT: "mobile.data_export",
  ACCOUNT_DELETED: "mobile.account_deleted",
} as const;
export type PhoneAccountAction = (typeof PHONE_ACCOUNT_ACTIONS)[keyof typeof PHONE_ACCOUNT_ACTIONS];

type LinkEvent =
  | "generated"
  | "revoked"
  | "viewed"
  | "unlock-failed"
  | "unlocked"
  | "locked"
  | "downloaded";
type ListedAction = (typeof ACTIONS)[keyof typeof ACTIONS];
type LinkAction = `public-link.${LinkEvent}`;

export type AuditAction =
  | ListedAction
  | `${PublicLinkKind}.${LinkAction}`
  | `employee.${StatutoryLeaveType | "ssp"}.kill-progress`
  | PhoneAccountAction;

/** The keys of the desktop's titles. All kinds of links share theirs, and so do the ends of all statutory payments. */
export type TitledAction = ListedAction | LinkAction | "kill-progress";
