/** The words for an EPS's findings, failures and content. */
import type { EpsView } from "@quorvex/contracts/api/eps";
import type {
  EpsCheck,
  EpsContent,
  EpsFigures,
  EpsFinding,
  EpsValidation,
} from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { ukToday } from "@quorvex/rules/calendar/days";
import { formatPeriodRange } from "@quorvex/rules/calendar/periodLabels";
import { taxMonthEnd, taxMonthStart } from "@quorvex/rules/calendar/taxCalendar";
import { reportedMonthError } from "@quorvex/rules/rti/epsMonths";
import { toFailure } from "../../shared/api/failure.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { SENDING_MS, waitToBeSent } from "../fpsMessages/submissionStatus.ts";
import { hmrcErrorTexts } from "./hmrcErrors.ts";
import type { T } from "./texts.ts";

export const TAX_MONTHS = Array.from({ length: 12 }, (_, index) => index + 1);

export function listStatus(eps: Pick<EpsView, "submissionStatus" | "hmrc">, nowMs: number) {
  const { submissionStatus: status, hmrc } = eps;
  if (waitToBeSent(eps, nowMs) === "short") return "submitting";
  const isUnanswered = status === "submitting" || (status === "pending" && !hmrc.correlationId);
  const isOld = !hmrc.submittedAt || nowMs - new Date(hmrc.submittedAt).getTime() >= SENDING_MS;
  return isUnanswered && isOld ? "stuck" : status;
}

export function monthOptions(year: number, t: T) {
  return TAX_MONTHS.map((n) => {
    const range = formatPeriodRange(
      { start: taxMonthStart(year, n), end: taxMonthEnd(year, n) },
      t.language,
    );
    return { value: String(n), label: `${t("eps.monthN", { n })} · ${range}` };
  });
}

type CheckedEps = Pick<EpsView, "taxYearStart" | "content"> & { figures: Partial<EpsFigures> };

/** Why an EPS that isn't sent yet has to be made for another month; null if it hasn't. */
export function closedMonth({ taxYearStart, content, figures }: CheckedEps, today: Day) {
  // A check that refused the EPS renewed its figures, but not its content.
  const { recoverable = content.recoverable, history } = figures;
  const cisSuffered = content.cisSuffered ?? history?.cisLast ?? undefined;
  const eps = { ...content, y: taxYearStart, recoverable, cisSuffered };
  const finding = reportedMonthError(eps, today);
  return finding?.openMonth ? finding : null;
}

function windowText({ from, to }: NonNullable<EpsFinding["window"]>, t: T): string {
  return to && to < ukToday()
    ? t("eps.closedOn", { date: formatDate(to) })
    : t("eps.opensOn", { date: formatDate(from) });
}

export function findingText(finding: EpsFinding, t: T): string {
  const { code, month, months = [], due, window, openMonth } = finding;
  const text =
    t.find(`eps.errors.${code}`, { month, due: formatDate(due) }) ??
    finding[t.language] ??
    t("eps.unknownProblem");
  const parts = [
    text,
    months.length > 0 && t("eps.inMonths", { months: months.join(", ") }),
    window && windowText(window, t),
    openMonth && t("eps.openMonth", { n: openMonth }),
  ];
  return parts.filter(Boolean).join(" ");
}

export function epsErrorText(error: unknown, t: T): string {
  if (!error) return "";
  const { code, check, data } = toFailure<{ check: EpsCheck; data: { check?: EpsCheck } }>(error);
  const findings = ((check ?? data?.check)?.errors ?? []).map((finding) => findingText(finding, t));
  return [t.find(`eps.errors.${code ?? ""}`) ?? serverErrorText(error, t), ...findings].join(" ");
}

/** Why HMRC's schema and rules stop the EPS; "" if they don't. */
export function validationProblem(validation: EpsValidation | undefined, t: T): string {
  if (!validation) return "";
  if (!validation.validated) {
    return t(
      validation.reason === "EPS_BUILD_FAILED"
        ? "eps.errors.EPS_BUILD_FAILED"
        : "eps.errors.EPS_GATE_SKIPPED",
    );
  }
  if (validation.valid) return "";
  const problems = hmrcErrorTexts(validation, t).join(" · ");
  return `${t("eps.hmrcInvalid")} ${t("eps.hmrcRules")} ${problems}`;
}

export function recheckProblem(
  check: EpsCheck,
  validation: EpsValidation | undefined,
  t: T,
): string {
  return (
    check.errors.map((finding) => findingText(finding, t)).join(" ") ||
    validationProblem(validation, t)
  );
}

export function contentTags(content: EpsContent, t: T): string[] {
  const tags = [
    Boolean(content.recoverable?.included.length) && t("eps.tags.recoverable"),
    content.noPayment && t("eps.tags.noPayment"),
    content.inactivity && t("eps.tags.inactivity"),
    content.empAllce && t(`eps.tags.empAllce.${content.empAllce}`),
    content.cisSuffered !== undefined && t("eps.tags.cis"),
    content.levy && t("eps.tags.levy"),
    content.account && t("eps.tags.account"),
    content.final?.forYear && t("eps.tags.forYear"),
    content.final?.schemeCeased && t("eps.tags.schemeCeased"),
  ];
  return tags.filter((tag) => typeof tag === "string");
}
