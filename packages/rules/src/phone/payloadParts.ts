/** The parts that several kinds of request share: names, addresses, pay and contact details. */
import type {
  AddressLines,
  ForeignAddress,
  PersonName,
  RequestedPay,
  UkAddress,
} from "@quorvex/contracts/requestPayloads";
import { normaliseUkPostcode } from "../rti/postcode.ts";
import { type PayloadReader, present } from "./payloadReader.ts";

export const NAME_MAX = 60;
export const JOB_TITLE_MAX = 100;
const LINE_MAX = 100;

const EMAIL = /^(?=.{1,128}$)[^\s@]{1,64}@[^\s@.]+(?:\.[^\s@.]+)+$/u;
export const PHONE = /^(?=\D*\d)[\d+()][\d\s().-]{4,24}$/u;
export const RECORD_ID = /^[\da-f]{24}$/iu;

const NO_ADDRESS: UkAddress = { line1: "", postcode: "" };

export function validateEmail(holder: PayloadReader): string {
  return holder.matching("email", EMAIL, holder.text("email").toLowerCase());
}

function linesOf(address: PayloadReader): AddressLines {
  return present({
    line1: address.requiredText("line1", LINE_MAX),
    line2: address.optionalText("line2", LINE_MAX),
    line3: address.optionalText("line3", LINE_MAX),
    line4: address.optionalText("line4", LINE_MAX),
  });
}

export function validateAddress(holder: PayloadReader): UkAddress {
  const address = holder.child("address");
  if (!address) {
    holder.fail("address", "required");
    return NO_ADDRESS;
  }
  const typed = address.text("postcode");
  const postcode = normaliseUkPostcode(typed);
  if (!postcode) address.fail("postcode", typed ? "invalid" : "required");
  return { ...linesOf(address), postcode: postcode ?? "" };
}

export function validateStarterAddress(holder: PayloadReader): UkAddress | ForeignAddress {
  const address = holder.child("address");
  if (!address?.flag("addressAbroad") && !address?.text("foreignCountry"))
    return validateAddress(holder);
  const foreignCountry = address.requiredText("foreignCountry", NAME_MAX);
  return { addressAbroad: true, foreignCountry, ...linesOf(address) };
}

export function validateName(holder: PayloadReader): PersonName {
  const parts = holder.child("name");
  const name = present({
    first: parts?.optionalText("first", NAME_MAX),
    middle: parts?.optionalText("middle", NAME_MAX),
    last: parts?.optionalText("last", NAME_MAX),
  });
  if (Object.keys(name).length === 0) holder.fail("name", "required");
  return name;
}

/** `hoursField` names the optional weekly hours of an hourly pay. */
export function validatePay(
  holder: PayloadReader,
  hoursField: "hours" | "hoursPerWeek",
): RequestedPay {
  const pay = holder.child("pay");
  if (pay?.text("type") === "salary")
    return { type: "salary", annual: pay.requiredMoney("annual") };
  if (pay?.text("type") === "hourly") {
    const hourly = pay.requiredMoney("hourly");
    return present({ type: "hourly", hourly, [hoursField]: pay.optionalMoney(hoursField) });
  }
  holder.fail("pay.type", "invalid");
  return { type: "salary" };
}
