/** What the database user of the mobile API and its worker may do. Everything else is denied. */
import type { mongo } from "mongoose";
import {
  COMPANY_VIEW_FIELDS,
  RTI_VIEW_FIELDS,
  USER_VIEW_FIELDS,
} from "../../records/mobileViews.ts";

/**
 * The role and the user are both created in the application database, which is why mobileUri names
 * that database as `authSource`.
 */
export const ROLE = "quorvexMobile";
export const USER = "quorvex_mobile";

const READ = [
  "employees",
  "payrollbatches",
  "p60documents",
  "p45documents",
  "payrundocuments",
  "epssubmissions",
  "files",
  "filefolders",
  "documents",
  "pensioncontributions",
  "companytransfers",
  "admin_tax_year_configs",
];
/** Publishing a payslip sets `publishedAt` and removes `publishHold`. */
const READ_UPDATE = ["payrolls"];
/**
 * These collections get the full set of find, insert, update and remove. The "write mobile_otps"
 * check stands for this group.
 */
const READWRITE = [
  "mobile_accounts",
  "mobile_devices",
  "mobile_links",
  "mobile_invite_groups",
  "mobile_invites",
  "mobile_otps",
  "service_requests",
  "mobile_notifications",
  "mobile_discovered_attempts",
  "mobile_push_log",
  "payslip_publications",
  "chat_conversations",
  "chat_messages",
  "chat_message_logs",
  "chat_reads",
  "ratelimithits",
  "loginattempts",
  "timesheetimports",
  "timesheetimportemployees",
];
/**
 * Neither this group nor the next may be read: the user can add entries, and in the next group
 * change them, but a find is denied.
 */
const INSERT_ONLY = ["logs"];
const INSERT_UPDATE = ["emailoutbox", "notifications"];

/** These hold passwords and bank accounts. */
export const FORBIDDEN = ["users", "teams", "companies", "tenantsmtp", "hmrc"];

/** The views are allow-lists: a field that is added to a collection later stays invisible. */
export const USER_FIELDS = ["_id", ...USER_VIEW_FIELDS];
/**
 * The dotted names do two jobs: in `$project` they keep single fields inside `rtiSettings`, and
 * showsOnly compares what it finds with the same spelling, for example `rtiSettings.levy`.
 */
export const COMPANY_FIELDS = [
  "_id",
  ...COMPANY_VIEW_FIELDS,
  ...RTI_VIEW_FIELDS.map((field) => `rtiSettings.${field}`),
];

/**
 * Turns `["_id", "status"]` into `{ _id: 1, status: 1 }`. Such a projection drops whatever it
 * doesn't list.
 */
const keeping = (fields: readonly string[]) =>
  Object.fromEntries(fields.map((field) => [field, 1]));
/**
 * Prefers the team record's own value and falls back to the first joined employee when it is null
 * or missing. Without a matching employee the field is simply absent.
 */
const ownOrEmployees = (field: string) => ({
  $ifNull: [`$${field}`, { $arrayElemAt: [`$_emp.${field}`, 0] }],
});

/**
 * The source collections are forbidden to the user, but a right to find on the view is enough to
 * read through it. applyRights sends every property except `name` to the server as a command
 * field, so an extra property here would go along too.
 */
export const VIEWS: readonly { name: string; viewOn: string; pipeline: mongo.Document[] }[] = [
  { name: "mobile_v_users", viewOn: "users", pipeline: [{ $project: keeping(USER_FIELDS) }] },
  {
    name: "mobile_v_teams",
    viewOn: "teams",
    pipeline: [
      { $lookup: { from: "employees", localField: "employeeId", foreignField: "_id", as: "_emp" } },
      {
        $project: {
          ...keeping(["_id", "agentId", "employeeId", "status"]),
          firstName: ownOrEmployees("firstName"),
          lastName: ownOrEmployees("lastName"),
        },
      },
    ],
  },
  {
    name: "mobile_v_companies",
    viewOn: "companies",
    pipeline: [{ $project: keeping(COMPANY_FIELDS) }],
  },
];

/**
 * Makes one privilege per collection: `payrolls` gives `{ resource: { db, collection: "payrolls"
 * }, actions: ["find", "update"] }`. An update replaces the role's whole list, so a collection
 * removed from the arrays above loses its rights at the next apply.
 */
export function rolePrivileges(db: string) {
  const grant = (collections: readonly string[], ...actions: string[]) =>
    collections.map((collection) => ({ resource: { db, collection }, actions }));
  return [
    ...grant(READ, "find"),
    ...grant(READ_UPDATE, "find", "update"),
    ...grant(READWRITE, "find", "insert", "update", "remove"),
    ...grant(INSERT_ONLY, "insert"),
    ...grant(INSERT_UPDATE, "insert", "update"),
    ...grant(
      VIEWS.map(({ name }) => name),
      "find",
    ),
  ];
}

/**
 * The password is encoded here, so callers must pass it raw; encoding it twice would break the
 * sign-in. For example, `p@ss` becomes `p%40ss`.
 */
export function mobileUri(password: string, db: string, host = "127.0.0.1:27017"): string {
  return `mongodb://${USER}:${encodeURIComponent(password)}@${host}/${db}?authSource=${db}`;
}
