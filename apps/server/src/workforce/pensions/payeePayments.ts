/**
 * Lump sums and flexible payments that the next payroll pays to a pension payee. They are added and deleted,
 * never edited. Pay runs and HMRC's responses update them concurrently, so each write touches only one array
 * element.
 */
import type { employeePensionsApi } from "@quorvex/contracts/api/employeePensions";
import type { AuditAction } from "@quorvex/contracts/auditActions";
import type { Employee, FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import { toPenny } from "@quorvex/rules/money/pounds";
import { numberIn } from "@quorvex/rules/money/typedAmounts";
import { validateFlex, validateTcp } from "@quorvex/rules/pensions/paymentInput";
import type { PensionErrorCode } from "@quorvex/rules/pensions/pensionErrors";
import { isLockedRecord, isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { type Texts, textOf } from "@quorvex/rules/rti/fieldText";
import type { Request, Response } from "express";
import type { QueryFilter, UpdateQuery } from "mongoose";
import { _empAudit } from "../employees/employeeAudit.ts";
import { type EmployeeScope, ensureEmployeeScope } from "../employees/employeeScope.ts";
import { Refused, refused, refusedApart } from "../../platform/requests/refused.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../employees/saveEmployee.ts";
import { INVALID_ID } from "../../platform/requests/answers.ts";
import { isMalformedId, isRecordId, isSameId } from "../../platform/database/recordId.ts";
import {
  routeHandler,
  type RouteResponse,
  type RouteHandler,
} from "../../platform/requests/routes.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { pensionRefused } from "./pensionRefused.ts";

/**
 * Either the fields to store or the code of the refusal; an invalid payment is an ordinary result
 * here and not an exception.
 */
type NewRecord = { ok: true; record: object } | { ok: false; code: PensionErrorCode };

/**
 * What sets the two lists apart. The handler, the additions and the deletions are shared and read
 * everything specific from here.
 */
interface PaymentKind {
  list: "trivialCommutationPayments" | "flexiblePensionPayments";
  action: AuditAction;
  lockedCode: PensionErrorCode;
  added: Texts;
  deleted: Texts;
  /** Parses a submitted payment into the fields to store. Other fields get the schema's defaults. */
  read: (sent: Answers) => NewRecord;
}

/**
 * A longer name is cut to this length and not refused.
 */
const LONGEST_SCHEME_NAME = 100;

const NOT_FOUND: Refusal = {
  code: "RECORD_NOT_FOUND",
  tr: "Silinecek kayıt bulunamadı",
  en: "Record to delete not found",
};

/**
 * Validation comes first, so the amounts are known to be acceptable when they are parsed. Only the
 * named fields are copied, which keeps a client from setting payrollId or isSended. An
 * uncrystallised amount counts only for "mixed"; with another status it is stored as null even if
 * one was sent.
 */
function lumpSum(sent: Answers): NewRecord {
  const checked = validateTcp(sent);
  if (!checked.ok) return checked;
  const { type, amount, pensionStatus, uncrystallisedAmount, schemeName } = sent;
  const record = {
    schemeName: textOf(schemeName).slice(0, LONGEST_SCHEME_NAME) || null,
    type,
    amount: numberIn(amount),
    pensionStatus,
    uncrystallisedAmount: pensionStatus === "mixed" ? numberIn(uncrystallisedAmount) : null,
    taxFreeAmount: checked.taxFreeAmount,
  };
  return { ok: true, record };
}

/**
 * Amounts are rounded to the penny, so "300.10" becomes 300.1. A non-taxable part that is missing
 * becomes 0.
 */
function flexiblePayment(sent: Answers): NewRecord {
  const checked = validateFlex(sent);
  if (!checked.ok) return checked;
  const record = {
    type: sent["type"],
    taxablePayment: toPenny(numberIn(sent["taxablePayment"])),
    nontaxablePayment: toPenny(numberIn(sent["nontaxablePayment"])),
  };
  return { ok: true, record };
}

const LUMP_SUMS: PaymentKind = {
  list: "trivialCommutationPayments",
  action: "employee.trivial-commutation-payments.updated",
  lockedCode: "TCP_LOCKED",
  added: { tr: "Toplu ödeme eklendi", en: "Lump sum added" },
  deleted: { tr: "Toplu ödeme silindi", en: "Lump sum deleted" },
  read: lumpSum,
};

const FLEXIBLE_PAYMENTS: PaymentKind = {
  list: "flexiblePensionPayments",
  action: "employee.flexible-pension-payments.updated",
  lockedCode: "FLEX_LOCKED",
  added: { tr: "Esnek emeklilik ödemesi eklendi", en: "Flexible pension payment added" },
  deleted: { tr: "Esnek emeklilik ödemesi silindi", en: "Flexible pension payment deleted" },
  read: flexiblePayment,
};

/** The record after the change; null when it no longer fits the filter. */
type Changed = EmployeeRecord | null;

/**
 * Filter and update are one atomic operation in the database, so nothing can change the employee
 * between the check and the write. Null means that the filter no longer matched.
 */
function change(filter: QueryFilter<Employee>, update: UpdateQuery<Employee>): Promise<Changed> {
  return Employees.findOneAndUpdate(filter, update, { returnDocument: "after" }).exec();
}

function addRecord({ _id }: EmployeeRecord, list: string, record: object): Promise<Changed> {
  // The status and the payee flag were checked on the loaded copy, but may have changed since.
  // Repeating them in the filter makes them hold at the moment of the write.
  const payee = { _id, status: "active", pensionPayee: true } as const;
  return change(payee, { $push: { [list]: record } });
}

/** Only while no payroll has it and HMRC doesn't know it. */
function deleteRecord({ _id }: EmployeeRecord, list: string, id: string): Promise<Changed> {
  // In a query, null also matches a payment without a payrollId, and $ne matches one without
  // isSended, so payments that lack these fields can be deleted too.
  const free = { _id: id, payrollId: null, isSended: { $ne: true } };
  // The condition is needed twice. In the filter it gives null when the payment has been taken
  // meanwhile; with $pull alone, the unchanged employee would come back and look like a success.
  // $elemMatch makes one payment meet all conditions, where separate ones could be met by the id
  // of one payment and the free state of another.
  return change({ _id, [list]: { $elemMatch: free } }, { $pull: { [list]: free } });
}

type AnyPaymentApi = (typeof employeePensionsApi)["changeLumpSums" | "changeFlexiblePayments"];

interface PaymentRequest extends EmployeeScope {
  req: Request;
  res: RouteResponse<AnyPaymentApi>;
  kind: PaymentKind;
}

/**
 * The common end of both changes. The list comes from the updated document, so the audit entry and
 * the client see the same payments, including any that were added concurrently.
 */
async function sendChange(
  { req, res, company, kind }: PaymentRequest,
  changed: Changed,
  { tr: message, en: messageEn }: Texts,
): Promise<unknown> {
  if (!changed) return CHANGED;
  const list = { [kind.list]: changed.toObject()[kind.list] };
  await _empAudit({ req, action: kind.action, employee: changed, company, meta: list });
  return res.json({ success: true, message, messageEn, _id: changed._id, ...list });
}

/**
 * Looks at the loaded copy to give a precise refusal: 404 for an unknown payment, the kind's own
 * code for a locked one. The filter in deleteRecord has the final say.
 */
async function answerDeletion(request: PaymentRequest, id: unknown): Promise<unknown> {
  const { employee, kind } = request;
  const records: readonly (PensionLumpSum | FlexiblePensionPayment)[] = employee[kind.list] ?? [];
  const record = records.find(({ _id }) => isSameId(_id, id));
  // The id test also narrows the id to the string that deleteRecord takes.
  if (!record || !isRecordId(id)) return refusedApart(404, NOT_FOUND);
  if (isLockedRecord(record)) return pensionRefused(kind.lockedCode);
  // If a payroll takes the payment just before this, the result is null and CHANGED is returned. A
  // new attempt then stops at the lock check above.
  return sendChange(request, await deleteRecord(employee, kind.list, id), kind.deleted);
}

async function answerAddition(request: PaymentRequest, sent: Answers): Promise<unknown> {
  const { employee, kind } = request;
  // The payee check goes first, so somebody who isn't a payee gets that refusal whatever payment
  // was sent.
  const read = isPensionPayee(employee)
    ? kind.read(sent)
    : ({ ok: false, code: "PENSION_PAYEE_REQUIRED" } as const);
  if (!read.ok) return pensionRefused(read.code);
  return sendChange(request, await addRecord(employee, kind.list, read.record), kind.added);
}

/**
 * A legacy record holds a single payment, which must be stored as an array before the database can add to it.
 * Returns false if the record was changed concurrently.
 */
async function storeAsList(employee: EmployeeRecord, { list }: PaymentKind): Promise<boolean> {
  // Nothing has been set since loading, so a modified list means that Mongoose turned a single
  // stored value into an array and marked it. Other records cost no extra write.
  return !employee.isModified(list) || saveIfUnchanged(employee);
}

/**
 * Builds the route handler for one kind of payment. Everything from loading the employee on is
 * inside the repeated function, so a new attempt starts from the current record.
 */
function paymentHandler<R extends AnyPaymentApi>(kind: PaymentKind): RouteHandler<R> {
  return routeHandler<R>(`employeeController ${kind.list}`, (req, res: Response) =>
    untilUnchanged(async () => {
      const scope = await ensureEmployeeScope(req, {
        noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
        noCompany: "Çalışanın bağlı olduğu aktif şirket bulunamadı / Active company not found",
        noAccess: "Bu şirkete erişim yetkiniz yok / You have no access to this company",
      });
      if (scope instanceof Refused) return scope;
      // This has to precede the addition, because $push fails on a field that holds no array.
      if (!(await storeAsList(scope.employee, kind))) return CHANGED;
      const { itemId, record } = answersIn(req.body);
      const sent = answersIn(record);
      // An id in either place makes the request a deletion, and itemId wins if both are sent.
      // Without an id it is an addition, so a record sent with its id is deleted and not edited.
      const id = itemId || sent["id"];
      // Only a malformed id stops here. No id at all has to pass, and a well-formed but unknown
      // one gets its 404 in answerDeletion.
      if (isMalformedId(id)) return refused(400, INVALID_ID);
      const request = { req, res, kind, ...scope };
      return id ? answerDeletion(request, id) : answerAddition(request, sent);
    }),
  );
}

export const updateTrivialCommutationPayments =
  paymentHandler<typeof employeePensionsApi.changeLumpSums>(LUMP_SUMS);
export const updateFlexiblePensionPayments =
  paymentHandler<typeof employeePensionsApi.changeFlexiblePayments>(FLEXIBLE_PAYMENTS);
