/** The six things that can be sent by e-mail, in one shape. */
import type { ShareMailRequest, ShareResponse } from "@quorvex/contracts/api/emails";
import type { RecordId } from "@quorvex/contracts/employee";
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import type {
  PayslipPayroll,
  PayslipPerson,
  PayslipSource,
} from "@quorvex/rules/payslip/payslipSource";
import { idText } from "@quorvex/rules/rti/fieldText";
import { emailsAPI } from "../../shared/api/services/mail.ts";
import { formatLongDate } from "../../shared/formats/dates.ts";
import { formatTaxYear } from "../../shared/formats/taxYears.ts";
import type { T } from "./texts.ts";

export interface ShareRecipient extends PayslipPerson {
  email?: string | null;
  phone?: string | null;
  mobilePhone?: string | null;
}

export type SharedPayroll = PayslipPayroll & { _id: RecordId; _employee?: ShareRecipient | null };

/** Give exactly one of `file`, `payroll`, `p45`, `p60`, `payRun` and `doc`. */
export interface ShareInput {
  file?: { _id: string; originalName: string; mime: string };
  payroll?: SharedPayroll;
  /**
   * A finished payslip; when it is missing or empty, one is generated from `payroll` at the time
   * of sending.
   */
  payslipHtml?: string;
  p45?: { employeeId: string; title?: string; employee?: ShareRecipient | null };
  p60?: { employeeId: string; taxYear: number };
  payRun?: { id: string; title: string; email: string; subject: string; body: string };
  doc?: { _id: string; title: string; html?: string };
  /** Whose address the mail starts with; also named on a payslip. */
  employee?: ShareRecipient | null;
  company?: PayslipSource["company"];
}

/**
 * What a sending form needs, whatever is shared. The differences between the kinds sit in `send`,
 * so the form can pass the same request for each of them.
 */
export interface ShareTarget {
  kind: PublicLinkKind;
  id: string;
  title: string;
  /**
   * False for a stored file that isn't a PDF; true for everything else.
   */
  canAttach: boolean;
  /** What the form starts with. */
  draft: { to: string; subject: string; body: string };
  send: (request: ShareMailRequest) => Promise<ShareResponse>;
}

/** Employees know the payday, and not HMRC's number of the period. */
export function payslipTitle({ payment }: PayslipPayroll, t: T): string {
  return t("sharing.payslipTitle", { date: formatLongDate(payment?.paymentDate, t.language) });
}

export function phoneOf(person: ShareRecipient | null | undefined): string {
  // `||` also skips an empty mobile number, so the other phone still gets its turn.
  return person?.mobilePhone || person?.phone || "";
}

/** Without a `sender`, the server fills in the name of whoever sends the mail. */
export function shareTargetOf(input: ShareInput, t: T, sender: string): ShareTarget {
  // The branches below are tried in a fixed order and the first item present wins, so a second one
  // in the same input would be ignored.
  const { file, payroll, p45, p60, payRun, doc, company } = input;
  // An employee given directly comes before the one on the P45 or the payroll. The result supplies
  // the greeting, the first address and the name on a generated payslip.
  const employee = input.employee ?? p45?.employee ?? payroll?._employee;

  // Builds the part that the kinds share. A branch that differs spreads the result and then
  // overrides `canAttach` or `draft`.
  function target(
    kind: PublicLinkKind,
    id: string,
    title: string,
    send: ShareTarget["send"],
  ): ShareTarget {
    const greeting = employee?.firstName
      ? t("sharing.helloName", { name: employee.firstName })
      : t("sharing.hello");
    const paragraphs = [
      greeting,
      t("sharing.mailBody", { title }),
      t("sharing.regards"),
      sender || "{{senderName}}",
    ];
    // Names and titles are plain text going into HTML, so each paragraph is escaped: "O'Shah"
    // becomes "O&#39;Shah". Braces pass unchanged, which keeps "{{senderName}}" usable as a
    // placeholder. The subject isn't HTML and takes the title as it is.
    const body = paragraphs.map((text) => `<p>${escapeHtml(text)}</p>`).join("");
    return {
      kind,
      id,
      title,
      send,
      canAttach: true,
      draft: { to: employee?.email ?? "", subject: title, body },
    };
  }

  if (file) {
    const send: ShareTarget["send"] = (request) =>
      emailsAPI.sendFileShare({ ...request, fileId: file._id });
    return {
      ...target("file", file._id, file.originalName, send),
      canAttach: file.mime === "application/pdf",
    };
  }
  // The payslip's HTML is made inside the callback, so a form that is opened and closed without
  // sending generates none.
  if (payroll) {
    const payrollId = idText(payroll._id);
    return target("payslip", payrollId, payslipTitle(payroll, t), (request) => {
      const payslipHtml =
        input.payslipHtml || generatePayslipHtmlString({ payroll, employee, company });
      return emailsAPI.sendPayslipShare({ ...request, payrollId, payslipHtml });
    });
  }
  if (p45) {
    // The default applies only when no title is given; an empty title would stay empty.
    const { employeeId, title = "P45" } = p45;
    return target("p45", employeeId, title, (request) =>
      emailsAPI.sendP45Share({ ...request, employeeId }),
    );
  }
  if (p60) {
    const { employeeId, taxYear } = p60;
    return target("p60", employeeId, `P60 ${formatTaxYear(taxYear)}`, (request) =>
      emailsAPI.sendP60Share({ ...request, employeeId, taxYear }),
    );
  }
  if (payRun) {
    const { id, title, email: to, subject, body } = payRun;
    // `employeeId` comes after the spread so that it clears whatever employee the form put into
    // the request.
    const send: ShareTarget["send"] = (request) =>
      emailsAPI.sendPayRunShare({ ...request, employeeId: undefined, payRunDocId: id });
    // A pay run brings its own address, subject and body, so the greeting and signature built
    // above are dropped.
    return { ...target("payrun", id, title, send), draft: { to, subject, body } };
  }
  // Also reached when the input has no item at all; id, title and HTML are then empty strings. The
  // HTML is sent only for an attachment, and a link request goes without it.
  const { _id: documentId = "", title = "", html = "" } = doc ?? {};
  return target("document", documentId, title, (request) =>
    emailsAPI.sendDocumentShare({
      ...request,
      documentId,
      ...(request.delivery === "attachment" && { html }),
    }),
  );
}
