/** The design build's responses, one for each route whatever its parameters. A route without one answers `{}`. */
import type { AccountView } from "@quorvex/contracts/api/mobile/auth";
import type {
  PaymentMonth,
  PayRunRow,
  StaffMember,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { AccountLink } from "@quorvex/contracts/api/mobile/me";
import type { NotificationItem } from "@quorvex/contracts/api/mobile/notifications";
import type { PayslipDetail } from "@quorvex/contracts/api/mobile/payslips";
import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { MOBILE_API } from "@quorvex/contracts/api/mobileApi";
import type { DataOf, Route } from "@quorvex/contracts/api/route";
import type { ClientMessageView } from "@quorvex/contracts/chat";
import { type InviteGroupView, PERMISSION_KEYS } from "@quorvex/contracts/phoneAccess";
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { DEFAULT_PERMISSIONS, PERMISSION_CATALOG } from "@quorvex/rules/phone/mobilePermissions";

/**
 * A fixed instant instead of the clock, so the answers are the same on every run. Its day, 28
 * October, is also the pay date of the October payslip and of the pay run; move them together.
 */
const NOW = "2026-10-28T09:30:00.000Z";
/**
 * Fourteen days after NOW. It serves as the expiry of the tokens, the step-up, the transfer and
 * the transfer code.
 */
const LATER = "2026-11-11T09:30:00.000Z";
/**
 * The links, getMe's companies and newLink all take the company from this object, so its id has to
 * stay the same across those answers.
 */
const joinery = { id: "joinery", name: "Pennine Joinery Ltd" };
const cafe = { id: "cafe", name: "North Road Cafe Ltd" };

/**
 * Both roles are on, which agrees with the employee and employer links below. The sign-in routes,
 * getMe and patchMe share this object, so an edit sent to patchMe comes back unchanged.
 */
const account: AccountView = {
  id: "amelia",
  email: "amelia@design.example",
  locale: "en",
  notificationPrefs: {},
  roles: { employee: true, employer: true },
  mfaEnabled: true,
};
const tokens = { accessToken: "design", refreshToken: "design", accessExpiresAt: LATER };
/**
 * Spread into the login, step-up and registration answers, which add their own step or method.
 * startEmailChange answers with it as it is.
 */
const challenge = { challengeId: "design" };
/**
 * The two digits run in opposite directions, which makes ten distinct codes: index 0 gives
 * K7QM0-2XPD9 and index 9 gives K7QM9-2XPD0.
 */
const backupCodes = Array.from({ length: 10 }, (_, index) => `K7QM${index}-2XPD${9 - index}`);
/**
 * `as const` keeps `state` as the literal "active" instead of a plain string, so the object fits
 * the link type. The former job below spreads it and overrides the end and the state.
 */
const employment = {
  firstName: "Amelia",
  lastName: "Hart",
  jobTitle: "Director",
  payrollId: "E001",
  start: "2021-04-06",
  end: null,
  state: "active",
} as const;

/**
 * One person seen three ways: employee and owner of the same company, and former employee of
 * another. The former link is still "active" although its employment has "left", because the two
 * states are separate. The link ids are repeated by hand in getMe, getEmployments and the chat
 * list, and only the link with `isDefault` may be the one that `defaultLinkId` names.
 */
const links: AccountLink[] = [
  {
    linkId: "employee",
    kind: "employee",
    status: "active",
    company: joinery,
    isDefault: true,
    employee: employment,
  },
  {
    linkId: "owner",
    kind: "employer",
    status: "active",
    company: joinery,
    isDefault: false,
    role: "owner",
  },
  {
    linkId: "former",
    kind: "employee",
    status: "active",
    company: cafe,
    isDefault: false,
    employee: { ...employment, end: "2021-03-31", state: "left" },
  },
];

/**
 * Month name and number must agree, as nothing derives one from the other: "October" becomes the
 * id and the label, "10" goes into the payment date and needs its two digits. The amounts don't
 * depend on the month. They add up: 3300 + 200 = 3500 gross, and 3500 − 490.20 − 196.16 − 149.34 =
 * 2664.30 net. The year to date holds seven such months, 7 × 3500 = 24500.
 */
const payslipOf = (month: string, number: string): PayslipDetail => ({
  pubId: month,
  period: {
    label: `${month} 2026`,
    paymentDate: `2026-${number}-28T00:00:00.000Z`,
    taxYear: "26-27",
  },
  gross: 3500,
  net: 2664.3,
  version: 1,
  corrected: false,
  hasOpenQuery: false,
  summary: {
    gross: 3500,
    taxablePay: 3500,
    tax: 490.2,
    eeNI: 196.16,
    pensionEe: 149.34,
    net: 2664.3,
    taxCode: "1257L",
    niLetter: "A",
    ytd: { gross: 24500, tax: 3431.4, eeNI: 1373.12 },
  },
  earnings: [
    { key: "salary", amount: 3300 },
    { key: "bonus", amount: 200 },
  ],
  versions: [{ version: 1, publishedAt: NOW }],
});
/**
 * Kept apart from the list because it is also the latest payslip, the answer for any single
 * payslip, and the one that the request refers to.
 */
const payslip = payslipOf("October", "10");
/**
 * Newest first, so the first item is the same payslip that the home screen's answer calls the
 * latest.
 */
const payslips = [payslip, payslipOf("September", "09"), payslipOf("August", "08")];

/**
 * Three employees with the payslip above: 3 × 3500 = 10500 gross and 3 × 2664.30 = 7992.90 net.
 * The cost adds the employer's share: 10500 + 1387.35 + 268.20 = 12155.55. Nothing computes these
 * sums, so a change to the payslip or to the staff has to be carried over here and into
 * getPayrun's totals.
 */
const figures = {
  employees: 3,
  gross: 10500,
  net: 7992.9,
  employerNI: 1387.35,
  employerPension: 268.2,
  employerCost: 12155.55,
};
/**
 * Tax month 7 runs from 6 October to 5 November, so it contains the pay date. getPayrun spreads
 * this row and adds totals and one line for each member of staff.
 */
const payRun: PayRunRow = {
  batchId: "october",
  payDate: "2026-10-28",
  period: { taxYear: "26-27", month: 7 },
  hmrc: "accepted",
  ...figures,
};
/**
 * The sums come from the same pay run. HMRC gets tax and both National Insurance shares, 1470.60 +
 * 588.48 + 1387.35 = 3446.43, which are the non-zero lines of getPaymentMonth's breakdown. The
 * pension is 448.02 from the employees plus 268.20 from the employer, 716.22.
 */
const payment: PaymentMonth = {
  taxYear: "26-27",
  month: 7,
  label: "6 Oct – 5 Nov",
  state: "final",
  hmrc: { amount: 3446.43, dueDate: "2026-11-22", reference: "123PA000123452707" },
  netPay: { amount: figures.net, payDates: ["2026-10-28"] },
  pension: { amount: 716.22, firstDueBy: "2026-11-20" },
};

/**
 * The name doubles as the id, so two members of staff with the same name would share one.
 */
const memberOf = (name: string): StaffMember => ({
  employeeId: name,
  name,
  jobTitle: "Joiner",
  start: "2023-05-02",
  state: "active",
  payFrequency: "M1",
});
/**
 * Three names, to match `figures.employees`. Another name here lengthens the pay run's rows and
 * the active count, but not the written totals. One name starts with a dotted capital İ, a letter
 * outside ASCII.
 */
const staff = ["Amelia Hart", "İsmail Kaya", "Tom Whitfield"].map(memberOf);
/**
 * Shared by the hours that are read and the hours that are saved, so both answers describe the
 * same period.
 */
const hoursPeriod = { start: "2026-10-01", end: "2026-10-31" };

/**
 * The last word in the thread is the staff's question, which is why the status waits for the
 * client. Each request route that has an answer returns this object, so after a withdrawal or a
 * reopening it still reads "waiting_client".
 */
const request: ClientRequestDetail = {
  id: "question",
  ref: "RQ-2610-0042",
  kind: "payslip_query",
  source: "employee",
  subject: "Overtime in October",
  status: "waiting_client",
  category: null,
  createdAt: NOW,
  updatedAt: NOW,
  unread: true,
  payload: null,
  attachments: [],
  thread: [
    {
      id: "reply",
      authorKind: "staff",
      authorName: "Priya",
      text: "Which Saturday was that?",
      at: NOW,
      attachments: [],
      prevTeam: false,
    },
  ],
  batchId: null,
  resolution: null,
  employeeId: null,
  publicationId: payslip.pubId,
  reopenable: false,
  reopenUntil: null,
};

/**
 * `lastSeq` is the `seq` of the last message below; a third message would need 3 here. getMessages
 * sets `readSeqOther` to 1, so the other side has read the question.
 */
const conversation = {
  id: "chat",
  kind: "client_employee",
  archived: false,
  lastSeq: 2,
  lastMessageAt: NOW,
} as const;
/**
 * Also the answer to sendMessage, whatever text was sent.
 */
const question: ClientMessageView = {
  id: "1",
  seq: 1,
  senderKind: "client",
  mine: true,
  text: "Has my tax code changed?",
  editedAt: null,
  deletedAt: null,
  createdAt: NOW,
};
/**
 * The timestamp is inherited from the question, so only `seq` tells which of the two came first.
 */
const reply: ClientMessageView = {
  ...question,
  id: "2",
  seq: 2,
  senderKind: "agent",
  mine: false,
  text: "No, it is still 1257L.",
};

/**
 * Both offices have approved and the director has not, hence the next action. The routes that
 * approve, reject or cancel return the same object, so the transfer stays at this step. getAgent
 * and lookupAgent take their office names from it.
 */
const transfer: DirectorTransfer = {
  id: "transfer",
  ref: "TR-2610-0007",
  flow: "to_agent",
  status: "accepted",
  companyName: joinery.name,
  fromOffice: "Calder Payroll",
  toOffice: "Wharfe Accountants",
  createdAt: NOW,
  expiresAt: LATER,
  completedAt: null,
  approvals: { fromAgent: "approved", toAgent: "approved", director: "pending" },
  nextAction: "approve",
  canCancel: false,
};

/**
 * Made to be passed straight to `map`, which supplies the index. Only the first notice is unread,
 * in line with the `unread: 1` of getNotifications. The type is also the id, so a list must not
 * repeat a type.
 */
const noticeOf = (type: NotificationItem["type"], index: number): NotificationItem => ({
  id: type,
  type,
  role: "employee",
  linkId: "employee",
  refKind: null,
  refId: null,
  params: null,
  important: false,
  readAt: index === 0 ? null : NOW,
  createdAt: NOW,
});

/**
 * Opening an invitation by code returns the same group with a reference and an exchange token
 * added.
 */
const invitation: InviteGroupView = {
  kind: "employee",
  email: "a***@design.example",
  items: [
    { inviteId: "invite", companyName: joinery.name, needs: ["dob", "nino"], state: "pending" },
  ],
};
/**
 * Has the id of a link that getMe already lists, so accepting an invitation or confirming a job
 * leads to an existing link.
 */
const newLink = {
  id: "employee",
  kind: "employee",
  companyId: joinery.id,
  status: "active",
} as const;
/**
 * The employee's documents and the employer's files each spread this and add the fields of their
 * own list.
 */
const file = {
  id: "contract",
  name: "Contract.pdf",
  mime: "application/pdf",
  size: 48_200,
  sharedAt: NOW,
};

type Families = typeof MOBILE_API;
/**
 * Ties each answer to its route's data type: a misspelt family or route name, or data of the wrong
 * shape, fails to compile. Both levels are optional, so a route may be left out. An entry that
 * isn't a Route accepts no data.
 */
type Canned = {
  [Family in keyof Families]?: {
    [Name in keyof Families[Family]]?: Families[Family][Name] extends Route
      ? DataOf<Families[Family][Name]>
      : never;
  };
};

/**
 * Keys repeat the names in MOBILE_API, family first and then route. The answers hold no state but
 * fit together as a path: login asks for a device code, and verifyDeviceCode then completes the
 * sign-in with tokens and account. Shared objects go in by reference, so one edit above reaches
 * every answer that uses it.
 */
const CANNED: Canned = {
  auth: {
    login: { step: "device_code", ...challenge },
    verifyDeviceCode: { step: "done", tokens, account },
    verifyTotp: { tokens, account },
    totpSetup: {
      otpauthUrl: "otpauth://totp/Quorvex?secret=DESIGNBUILDONLY2DESIGNBUILDONLY3",
      secretMasked: "DESI…",
    },
    totpEnable: { backupCodes, tokens },
    regenerateBackupCodes: { backupCodes },
    stepUpStart: { method: "totp", ...challenge },
    stepUpVerify: { stepUpToken: "design", expiresAt: LATER },
  },
  invites: {
    resolveInvite: invitation,
    resolveInviteByCode: { ...invitation, inviteRef: "design", exchangeToken: "design" },
    registerFromInvite: { step: "verify_email", ...challenge },
    acceptInviteItem: { link: newLink, item: { inviteId: "invite", state: "linked" } },
  },
  links: {
    getDiscovered: {
      items: [
        {
          candidateId: "job",
          companyName: "Aire Valley Bakery",
          startMonth: "2026-09",
          needs: ["dob"],
        },
      ],
    },
    confirmDiscovered: { link: newLink },
  },
  me: {
    getMe: {
      account,
      links,
      defaultLinkId: "employee",
      companies: [
        {
          companyId: joinery.id,
          name: joinery.name,
          section: "current",
          roles: [
            { kind: "employee", linkId: "employee" },
            { kind: "employer", linkId: "owner", role: "owner" },
          ],
        },
        {
          companyId: cafe.id,
          name: cafe.name,
          section: "previous",
          roles: [{ kind: "employee", linkId: "former" }],
        },
      ],
    },
    patchMe: { account },
    startEmailChange: challenge,
    verifyEmailChange: { account },
    getDevices: {
      items: [
        {
          id: "this",
          platform: "ios",
          model: "iPhone",
          appVersion: "1.0.0",
          lastUsedAt: NOW,
          current: true,
        },
        {
          id: "other",
          platform: "android",
          model: "Pixel",
          appVersion: "1.0.0",
          lastUsedAt: NOW,
          current: false,
        },
      ],
    },
  },
  employee: {
    getEmployments: {
      items: links.filter(({ kind }) => kind === "employee"),
      defaultLinkId: "employee",
    },
    getHome: {
      latestPayslip: payslip,
      openRequests: 1,
      unreadChat: 1,
      p60Ready: { taxYear: "2025-26" },
      transferNotice: null,
    },
    getPayslips: { taxYears: ["26-27", "25-26"], items: payslips },
    getPayslip: payslip,
    getPayslipHtml: { html: "<h1>Payslip</h1><p>Amelia Hart, October 2026</p>" },
    getP60s: {
      items: [
        {
          taxYear: "2026-27",
          state: "not_ended",
          reasonCode: "P60_YEAR_NOT_ENDED",
          dueBy: "2027-05-31",
        },
        { taxYear: "2025-26", state: "ready" },
      ],
    },
    getP45: { state: "not_left" },
    getSharedDocuments: { items: [{ ...file, kind: "file" }] },
  },
  employer: {
    getHome: {
      nextPayDate: "2026-11-27",
      nextPayStatus: "draft",
      openRequests: 1,
      pendingStaffChanges: 1,
      unreadChat: 1,
      thisMonth: payment,
    },
    getPayruns: { items: [payRun] },
    getPayrun: {
      ...payRun,
      totals: {
        ...figures,
        tax: 1470.6,
        employeeNI: 588.48,
        employeePension: 448.02,
        studentLoans: 0,
      },
      rows: staff.map(({ employeeId, name }) => ({
        employeeId,
        name,
        gross: 3500,
        tax: 490.2,
        eeNI: 196.16,
        pension: 149.34,
        net: 2664.3,
      })),
    },
    getPayments: { frequency: "monthly", taxYear: "26-27", items: [payment] },
    getPaymentMonth: {
      ...payment,
      breakdown: {
        tax: 1470.6,
        eeNI: 588.48,
        erNI: 1387.35,
        studentLoan: 0,
        pgLoan: 0,
        class1A: 0,
        statutoryRecovered: 0,
        employmentAllowance: 0,
        cis: 0,
        levy: 0,
      },
      credit: 0,
      ea: null,
    },
    getEmployees: {
      items: staff.map((member) => ({ ...member, lastNet: payslip.net, appState: "linked" })),
      counts: { active: staff.length, left: 0 },
    },
    getEmployee: {
      ...memberOf("Tom Whitfield"),
      salaryType: "hourly",
      address: "4 Mill Lane, Halifax",
      ninoMasked: "QQ ** ** 56 C",
      recentPayslips: payslips.map(({ pubId, period, version }) => ({
        pubId,
        period,
        version,
        net: 2664.3,
      })),
    },
    getEmployeePayslip: payslip,
    getEmployeeHours: {
      employeeId: "tom",
      salaryType: "hourly",
      payFrequency: "M1",
      periodType: "month",
      periods: [{ key: "this", ...hoursPeriod, hours: 152 }],
    },
    saveEmployeeHours: {
      employeeId: "tom",
      periodKey: "this",
      period: hoursPeriod,
      hours: 152,
      applicable: true,
    },
    getFiles: {
      path: [],
      folders: [],
      items: [{ ...file, extension: "pdf", employeeName: null, source: "accountant" }],
    },
    getContacts: {
      frozen: false,
      invited: [
        {
          inviteId: "invited",
          role: "viewer",
          email: "k***@design.example",
          sentAt: "2026-10-05T09:12:40Z",
        },
      ],
      permissionCatalog: [...PERMISSION_CATALOG],
      items: [
        { linkId: "owner", role: "owner", status: "active", email: "a***@design.example" },
        {
          linkId: "viewer",
          role: "viewer",
          status: "active",
          email: "b***@design.example",
          permissions: [...DEFAULT_PERMISSIONS],
          permissionsVersion: 1,
        },
      ],
    },
    getMyPermissions: { role: "owner", permissions: [...PERMISSION_KEYS] },
  },
  requests: {
    listRequests: { items: [request] },
    getRequest: request,
    createRequest: { request },
    withdrawRequest: { request },
    reopenRequest: { request },
  },
  chat: {
    listConversations: {
      items: [
        { id: conversation.id, linkId: "employee", archived: false, lastMessageAt: NOW, unread: 1 },
      ],
    },
    openConversation: { conversation },
    getMessages: { conversation, items: [question, reply], readSeqOther: 1 },
    sendMessage: { message: question, conversationId: conversation.id },
  },
  notifications: {
    getNotifications: {
      items: (
        ["payslip_published", "request_reply", "hmrc_due_soon", "security_new_device"] as const
      ).map(noticeOf),
      nextCursor: null,
      unread: 1,
    },
  },
  transfers: {
    getAgent: { officeName: transfer.fromOffice, since: "2021-04-06T09:00:00.000Z" },
    listTransfers: { items: [transfer], archives: [], codeExpiresAt: null },
    getTransfer: { transfer },
    startTransfer: { transfer },
    approveTransfer: { transfer },
    rejectTransfer: { transfer },
    cancelTransfer: { transfer },
    createTransferCode: { code: "K7QM-2XPD", expiresAt: LATER },
    lookupAgent: { agentCode: "WHARFE", officeName: transfer.toOffice },
  },
};

/**
 * Built once, when the module loads. The key is the route object itself, compared by identity: a
 * lookup works with the object from MOBILE_API, not with a copy that has equal fields.
 */
const DATA_BY_ROUTE = new Map<Route | undefined, unknown>(
  Object.entries(CANNED).flatMap(([family, answers]) => {
    // Object.entries types its keys as plain strings, so the family is cast back and its routes
    // are widened to be indexed by name.
    const routes: Record<string, Route> = MOBILE_API[family as keyof Families];
    return Object.entries(answers).map(([name, data]) => [routes[name], data] as const);
  }),
);

/**
 * Returns the stored object, not a copy, so a caller that changes it changes later answers too.
 */
export const cannedData = (route: Route): unknown => DATA_BY_ROUTE.get(route) ?? {};
