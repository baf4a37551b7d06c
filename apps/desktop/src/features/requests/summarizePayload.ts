/** A request's content as the label and value rows that the panel shows. */
import type {
  ChangePayload,
  DetailsChangePayload,
  PersonName,
  RequestPayloads,
  StarterPayload,
} from "@quorvex/contracts/requestPayloads";
import type { StaffRequestDetail } from "@quorvex/contracts/serviceRequest";
import { payloadOf } from "@quorvex/rules/phone/mobilePolicy";
import { formatDate } from "../../shared/formats/dates.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import type { T } from "./texts.ts";

export const MESSAGE_PREVIEW_LENGTH = 400;

type Request = Pick<StaffRequestDetail, "kind" | "category" | "payload">;
type Row = [label: string, value: string | false | null | undefined];
type Fields = DetailsChangePayload["fields"] & ChangePayload["fields"];
type Pay = StarterPayload["pay"] & { hours?: number };

const joined = (parts: unknown[], separator = ", ") => parts.filter(Boolean).join(separator);
const nameText = ({ first, middle, last }: PersonName) => joined([first, middle, last], " ");
const money = (pounds?: number) => pounds !== undefined && formatMoney(pounds);

function addressText(address: StarterPayload["address"]): string {
  const { line1, line2, line3, line4 } = address;
  return joined([
    line1,
    line2,
    line3,
    line4,
    "postcode" in address ? address.postcode : address.foreignCountry,
  ]);
}

function payText({ type, annual, hourly, hours, hoursPerWeek }: Pay, t: T): string {
  return joined([
    t(`requests.pay.${type}`, { amount: formatMoney(type === "salary" ? annual : hourly) }),
    hours && t("requests.pay.hours", { hours }),
    hoursPerWeek && t("requests.pay.hoursPerWeek", { hours: hoursPerWeek }),
  ]);
}

function fieldRows(
  { name, address, pay, payFrequency, jobTitle, phone, email }: Fields,
  t: T,
): Row[] {
  return [
    [t("requests.fields.name"), name && nameText(name)],
    [t("requests.fields.jobTitle"), jobTitle],
    [t("requests.fields.pay"), pay && payText(pay, t)],
    [t("requests.fields.payFrequency"), payFrequency && t(`frequency.${payFrequency}`)],
    [t("requests.fields.address"), address && addressText(address)],
    [t("requests.fields.phone"), phone],
    [t("requests.fields.email"), email],
  ];
}

function starterRows(starter: StarterPayload, t: T): Row[] {
  const { studentLoan: loan } = starter;
  const loanText = loan?.plan ? t("requests.loanPlan", { plan: loan.plan }) : t("common.yes");
  return [
    [
      t("requests.fields.name"),
      joined([starter.firstName, starter.middleName, starter.lastName], " "),
    ],
    [t("requests.panel.startDate"), formatDate(starter.startDate)],
    [t("requests.panel.jobTitle"), starter.jobTitle],
    [t("requests.fields.isDirector"), starter.isDirector && t("common.yes")],
    [t("requests.fields.dateOfBirth"), formatDate(starter.dateOfBirth)],
    [t("requests.fields.gender"), t(`requests.gender.${starter.gender}`)],
    [t("requests.fields.nino"), starter.nino],
    [t("requests.fields.address"), addressText(starter.address)],
    [t("requests.fields.email"), starter.email],
    [t("requests.fields.pay"), payText(starter.pay, t)],
    [t("requests.fields.payFrequency"), t(`frequency.${starter.payFrequency}`)],
    [t("requests.fields.firstPayDate"), formatDate(starter.firstPayDate)],
    [t("requests.fields.starterDeclaration"), starter.starterDeclaration],
    [t("requests.fields.leavingDate"), starter.leavingDate && formatDate(starter.leavingDate)],
    [t("requests.fields.taxCode"), starter.taxCode],
    [t("requests.fields.previousPay"), money(starter.previousPay)],
    [t("requests.fields.previousTax"), money(starter.previousTax)],
    [t("requests.fields.studentLoan"), loan?.has && loanText],
    [t("requests.fields.postgradLoan"), starter.postgradLoan && t("common.yes")],
    [t("requests.fields.note"), starter.notes],
  ];
}

export function messageOf({ payload }: Request): string {
  return (payload && "message" in payload && payload.message) || "";
}

export function summarizePayload(request: Request, t: T): [label: string, value: string][] {
  function rowsOf<Kind extends keyof RequestPayloads>(
    kind: Kind,
    read: (payload: RequestPayloads[Kind]) => Row[],
  ): Row[] {
    const payload = payloadOf(request, kind);
    return payload ? read(payload) : [];
  }
  const { category } = request;
  const rows: Row[] = [
    [
      t("requests.panel.category"),
      category && (t.find(`requests.category.${category}`) ?? category),
    ],
    [t("requests.panel.message"), messageOf(request).slice(0, MESSAGE_PREVIEW_LENGTH)],
    ...rowsOf("document_request", ({ docType }) => [
      [t("requests.panel.docType"), t(`requests.docType.${docType}`)],
    ]),
    ...rowsOf("details_change", ({ fields }) => fieldRows(fields, t)),
    ...rowsOf("change", ({ effectiveDate, fields, note }) => [
      [t("requests.panel.effectiveDate"), formatDate(effectiveDate)],
      ...fieldRows(fields, t),
      [t("requests.fields.note"), note],
    ]),
    ...rowsOf("leaver", (leaver) => [
      [t("requests.panel.lastWorkingDay"), formatDate(leaver.lastWorkingDay)],
      [t("requests.panel.reason"), t(`requests.reason.${leaver.reason}`)],
      [t("requests.fields.paymentAfterLeaving"), leaver.paymentAfterLeaving && t("common.yes")],
      [t("requests.fields.finalPayNotes"), leaver.finalPayNotes],
    ]),
    ...rowsOf("starter", (starter) => starterRows(starter, t)),
  ];
  return rows.flatMap(([label, value]) => (value ? [[label, value]] : []));
}
