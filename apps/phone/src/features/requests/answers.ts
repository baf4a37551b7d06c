/** A request's payload as labelled rows: for the starter's summary before it is sent, and for a sent request. */
import type {
  ChangePayload,
  DetailsChangePayload,
  ForeignAddress,
  LeaverPayload,
  PersonName,
  RequestedPay,
  StarterPayload,
  UkAddress,
  Unchecked,
} from "@quorvex/contracts/requestPayloads";
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { payloadOf } from "@quorvex/rules/phone/mobilePolicy";
import type { TextKey, Translator } from "../../i18n/translate";
import { formatDate, isAmount, money } from "../../lib/format";
import { CATEGORY_VALUES, DOC_VALUES, REASON_LABEL } from "./requestLook";

/**
 * The label is a translation key and is translated where it is drawn. The value is text that is
 * ready to show.
 */
export type Answer = [label: TextKey, value: string];
/**
 * Payload fields may be null or absent, and most helpers here treat the two alike. `payText` is
 * the exception.
 */
type Optional<Value> = Value | null | undefined;

/**
 * Stands in for a missing value in rows that must not disappear.
 */
const NO_ANSWER = "—";

/** Keeps the rows that have a value. Use `asked` for a row that shows even without one. */
const given = (...rows: [TextKey, Optional<string> | false][]): Answer[] =>
  rows.flatMap(([label, value]): Answer[] => (value ? [[label, value]] : []));
/**
 * An empty string also becomes the dash, which matters because `joined` and `addressText` return
 * one when they have no parts.
 */
const asked = (value: Optional<string>): string => value || NO_ANSWER;
/**
 * Empty parts are dropped before joining, so no doubled separators appear: "1 High St", null, ""
 * and "Leeds" joined with ", " give "1 High St, Leeds".
 */
const joined = (separator: string, ...parts: Optional<string>[]): string =>
  parts.filter(Boolean).join(separator);
/**
 * Takes any value and looks only at whether it is truthy, so a file id can be passed to mean that
 * a file exists.
 */
const yesOrNo = (value: unknown, t: Translator): string =>
  t(value ? "staff.sumYes" : "staff.sumNo");

/**
 * The default covers a change without a name: the result is an empty string, and `given` drops the
 * row.
 */
const nameText = ({ first, middle, last }: PersonName = {}): string =>
  joined(" ", first, middle, last);

/**
 * UK and foreign addresses share this one order of parts, and the fields that one sort lacks
 * simply fall out. A missing address gives an empty string.
 */
function addressText(address: Optional<Unchecked<UkAddress & ForeignAddress>>): string {
  const { line1, line2, line3, line4, postcode, foreignCountry } = address ?? {};
  return joined(", ", line1, line2, line3, line4, postcode, foreignCountry);
}

/** An amount is null if the form has none, and absent if the service hid it from a Viewer. */
function payText(pay: Optional<Unchecked<RequestedPay>>, t: Translator): string | undefined {
  // No pay at all gives undefined, which drops the row in a change and becomes a dash in a
  // starter.
  if (!pay) return undefined;
  // Any type other than hourly is read as a yearly salary.
  const isHourly = pay.type === "hourly";
  const amount = isHourly ? pay.hourly : pay.annual;
  // Tests for a real amount, not for truthiness, so the null and absent cases go on to the lines
  // below.
  if (isAmount(amount))
    return t(isHourly ? "staff.perHour" : "staff.perYear", { amount: money(amount) });
  // Only a strict null ends here. A loose comparison would also catch an absent amount, and a
  // Viewer would see no pay instead of a note that the amount is hidden.
  if (amount === null) return undefined;
  // The type is still known when the amount is hidden, so the row names hourly or salary next to
  // the note.
  return `${t(isHourly ? "staff.payHourly" : "staff.paySalary")} · ${t("requests.amountHidden")}`;
}

/**
 * Each row has a fallback, so a half-filled form still lists these rows and the gaps can be seen
 * before sending.
 */
function personAnswers(starter: Unchecked<StarterPayload>, t: Translator): Answer[] {
  const { firstName, middleName, lastName, gender } = starter;
  return given(
    ["staff.sumName", asked(joined(" ", firstName, middleName, lastName))],
    ["staff.dateOfBirth", asked(formatDate(starter.dateOfBirth))],
    [
      "staff.gender",
      asked(gender && t(gender === "male" ? "staff.genderMale" : "staff.genderFemale")),
    ],
    ["staff.sumNino", starter.nino ?? t("staff.sumNone")],
    ["staff.sumAppInvite", starter.email ?? t("staff.sumNo")],
  );
}

function jobAnswers(starter: Unchecked<StarterPayload>, t: Translator): Answer[] {
  const { pay, payFrequency } = starter;
  // Hours per week is the one row here without a fallback and vanishes when absent. A value of 0
  // stays, since it becomes the text "0" before `given` tests it.
  return given(
    ["staff.startDate", asked(formatDate(starter.startDate))],
    ["staff.firstPayDate", asked(formatDate(starter.firstPayDate))],
    ["staff.jobTitle", asked(starter.jobTitle)],
    ["staff.sumPay", asked(payText(pay, t))],
    ["staff.hoursPerWeek", pay?.hoursPerWeek?.toString()],
    ["staff.payFrequency", asked(payFrequency && t(`staff.freq${payFrequency}`))],
    ["staff.sumDirector", yesOrNo(starter.isDirector, t)],
  );
}

function taxAnswers(starter: Unchecked<StarterPayload>, t: Translator): Answer[] {
  const { p45FileId, starterDeclaration, studentLoan } = starter;
  // Stays undefined when a loan is stated without a plan, and `asked` then shows the dash.
  const plan = studentLoan?.plan && t(`staff.plan${studentLoan.plan}`);
  // The declaration row is asked for only without a P45. With one, the value is false and `given`
  // removes the row, where a missing declaration would show a dash.
  return given(
    ["staff.sumP45", yesOrNo(p45FileId, t)],
    ["staff.sumStarterDecl", !p45FileId && asked(starterDeclaration)],
    ["staff.studentLoan", studentLoan?.has ? asked(plan) : t("staff.sumNone")],
    ["staff.postgradLoan", yesOrNo(starter.postgradLoan, t)],
    ["staff.sumNotes", starter.notes],
  );
}

/** One group for each step of the starter form. */
export const starterAnswers = (starter: Unchecked<StarterPayload>, t: Translator): Answer[][] => [
  personAnswers(starter, t),
  [["staff.stepAddress", asked(addressText(starter.address))]],
  jobAnswers(starter, t),
  taxAnswers(starter, t),
];

/**
 * Last working day, reason and payment always have a value to show, so only the notes can drop
 * out.
 */
const leaverAnswers = (leaver: LeaverPayload, t: Translator): Answer[] =>
  given(
    ["staff.lastWorkingDay", formatDate(leaver.lastWorkingDay)],
    ["staff.reason", t(REASON_LABEL[leaver.reason])],
    ["staff.sumPaidAfter", yesOrNo(leaver.paymentAfterLeaving, t)],
    ["staff.sumNotes", leaver.finalPayNotes],
  );

/**
 * Lists only what is to change: fields left out give undefined or an empty string, and `given`
 * drops them. A change of job title alone shows that title, the effective date and a note if there
 * is one.
 */
const changeAnswers = ({ fields, effectiveDate, note }: ChangePayload, t: Translator): Answer[] =>
  given(
    ["staff.changePay", payText(fields.pay, t)],
    ["staff.changeHours", fields.pay?.hours?.toString()],
    ["staff.changeJobTitle", fields.jobTitle],
    ["staff.changePayFrequency", fields.payFrequency && t(`staff.freq${fields.payFrequency}`)],
    ["staff.changeAddress", addressText(fields.address)],
    ["staff.changeName", nameText(fields.name)],
    ["staff.effectiveDate", formatDate(effectiveDate)],
    ["staff.sumNotes", note],
  );

/**
 * Needs no translator, as its values are names, addresses and contact details just as they were
 * entered.
 */
const detailsAnswers = ({ fields }: DetailsChangePayload): Answer[] =>
  given(
    ["staff.changeName", nameText(fields.name)],
    ["staff.changeAddress", addressText(fields.address)],
    ["requests.emailLabel", fields.email],
    ["requests.phoneLabel", fields.phone],
  );

/** Everything that was sent, apart from the message, which opens the thread. */
export function requestAnswers(
  request: Pick<ClientRequestDetail, "kind" | "payload">,
  t: Translator,
): Answer[] {
  // The first kind whose payload is found decides, and the rest are not tried. The groups of a
  // starter are flattened, because a sent request shows one list and not the steps of the form.
  const starter = payloadOf(request, "starter");
  if (starter) return starterAnswers(starter, t).flat();
  const leaver = payloadOf(request, "leaver");
  if (leaver) return leaverAnswers(leaver, t);
  const change = payloadOf(request, "change");
  if (change) return changeAnswers(change, t);
  const details = payloadOf(request, "details_change");
  if (details) return detailsAnswers(details);
  // The kinds left over have at most one short answer. For a question or a support request both
  // lookups find nothing, and the result is an empty list.
  const category = payloadOf(request, "payslip_query")?.category;
  const docType = payloadOf(request, "document_request")?.docType;
  return given(
    ["requests.category", category && t(CATEGORY_VALUES[category])],
    ["requests.document", docType && t(DOC_VALUES[docType])],
  );
}

/**
 * Undefined for a missing payload and for kinds whose payload has no message. An empty message is
 * returned as it is, and the callers treat it like none.
 */
export const openingMessage = ({ payload }: ClientRequestDetail): string | undefined =>
  payload && "message" in payload ? payload.message : undefined;
