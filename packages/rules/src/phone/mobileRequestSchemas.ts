/** Checks and normalises the payload of each kind of service request. Errors are codes: the clients have the texts. */
import {
  type ChangePayload,
  type DetailsChangePayload,
  type FieldErrors,
  type LeaverPayload,
  LEAVING_REASONS,
  type MessagePayload,
  QUERY_CATEGORIES,
  REQUEST_PAY_FREQUENCIES,
  REQUESTED_DOCUMENTS,
  type RequestPayload,
  type RequestPayloads,
} from "@quorvex/contracts/requestPayloads";
import { REQUEST_LIMITS, type RequestKind } from "@quorvex/contracts/serviceRequest";
import {
  JOB_TITLE_MAX,
  PHONE,
  RECORD_ID,
  validateAddress,
  validateEmail,
  validateName,
  validatePay,
} from "./payloadParts.ts";
import { isPlainObject, PayloadReader, present } from "./payloadReader.ts";
import { readStarter } from "./starterPayload.ts";

export type Validated<Value> = { ok: true; value: Value } | { ok: false; fields: FieldErrors };

function readMessage(payload: PayloadReader): MessagePayload {
  return { message: payload.requiredText("message", REQUEST_LIMITS.message) };
}

function atLeastOne<Fields extends object>(payload: PayloadReader, fields: Fields): Fields {
  const given = present(fields);
  if (Object.keys(given).length === 0) payload.fail("fields", "required");
  return given;
}

function addressAndName(fields: PayloadReader) {
  return {
    address: fields.has("address") ? validateAddress(fields) : undefined,
    name: fields.has("name") ? validateName(fields) : undefined,
  };
}

function readDetailsChange(payload: PayloadReader): DetailsChangePayload {
  const fields = payload.child("fields", "") ?? payload;
  return {
    fields: atLeastOne(payload, {
      ...addressAndName(fields),
      phone: fields.has("phone") ? fields.matching("phone", PHONE) : undefined,
      email: fields.has("email") ? validateEmail(fields) : undefined,
    }),
  };
}

function changedJobTitle(fields: PayloadReader): string {
  const jobTitle = fields.text("jobTitle");
  if (!jobTitle || jobTitle.length > JOB_TITLE_MAX) fields.fail("jobTitle", "invalid");
  return jobTitle;
}

function readChange(payload: PayloadReader): ChangePayload {
  const fields = payload.child("fields", "") ?? new PayloadReader({});
  return present({
    fields: atLeastOne(payload, {
      pay: fields.has("pay") ? validatePay(fields, "hours") : undefined,
      jobTitle: fields.has("jobTitle") ? changedJobTitle(fields) : undefined,
      payFrequency: fields.has("payFrequency")
        ? fields.choice("payFrequency", REQUEST_PAY_FREQUENCIES)
        : undefined,
      ...addressAndName(fields),
    }),
    effectiveDate: payload.requiredDay("effectiveDate"),
    note: payload.optionalText("note", REQUEST_LIMITS.message),
  });
}

function readLeaver(payload: PayloadReader): LeaverPayload {
  return present({
    lastWorkingDay: payload.requiredDay("lastWorkingDay"),
    reason: payload.choice("reason", LEAVING_REASONS),
    finalPayNotes: payload.optionalText("finalPayNotes", REQUEST_LIMITS.message),
    paymentAfterLeaving: payload.flag("paymentAfterLeaving"),
    employeeId: payload.text("employeeId") ? payload.matching("employeeId", RECORD_ID) : undefined,
  });
}

interface Schema<Value> {
  /** The one field that is reported as required when the payload is no object at all. */
  firstField: string;
  read: (payload: PayloadReader) => Value;
}

const MESSAGE: Schema<MessagePayload> = { firstField: "message", read: readMessage };

const SCHEMAS: { [Kind in RequestKind]: Schema<RequestPayloads[Kind]> } = {
  payslip_query: {
    firstField: "message",
    read: (payload) => ({
      category: payload.choice("category", QUERY_CATEGORIES),
      ...readMessage(payload),
    }),
  },
  document_request: {
    firstField: "docType",
    read: (payload) =>
      present({
        docType: payload.choice("docType", REQUESTED_DOCUMENTS),
        message: payload.optionalText("message", REQUEST_LIMITS.message),
      }),
  },
  details_change: { firstField: "fields", read: readDetailsChange },
  question: MESSAGE,
  correction: MESSAGE,
  support: MESSAGE,
  starter: { firstField: "firstName", read: readStarter },
  leaver: { firstField: "lastWorkingDay", read: readLeaver },
  change: { firstField: "fields", read: readChange },
};

/** The cleaned payload, without the fields that the kind doesn't know; or every field that is wrong. */
export function validate<Kind extends RequestKind>(
  kind: Kind,
  payload: unknown,
): Validated<RequestPayloads[Kind]>;
export function validate(kind: string, payload: unknown): Validated<RequestPayload>;
export function validate(kind: string, payload: unknown): Validated<RequestPayload> {
  if (!Object.hasOwn(SCHEMAS, kind)) return { ok: false, fields: { kind: "unknown_kind" } };
  const { firstField, read } = SCHEMAS[kind as RequestKind];
  const source = payload ?? {};
  if (!isPlainObject(source)) return { ok: false, fields: { [firstField]: "required" } };
  const reader = new PayloadReader(source);
  const value = read(reader);
  return Object.keys(reader.errors).length > 0
    ? { ok: false, fields: reader.errors }
    : { ok: true, value };
}
