/** The EPS settings of a company, as a client may store them. */
import type { RtiSettings } from "@quorvex/contracts/company";
import type { StatutoryType } from "@quorvex/contracts/eps";
import { MAX_LEVY_ALLOWANCE } from "@quorvex/rules/rti/apprenticeshipLevy";
import { accountErrors } from "@quorvex/rules/rti/epsRules";
import { z } from "zod";
import { YTD_FIELD } from "../figures/payrollYear.ts";

const AMOUNT = /^(?:\d+(?:\.\d{1,2})?)?$/u;

/** Pounds, as a number or text. An empty field becomes null. */
const amount = z
  .union([z.string(), z.number(), z.null()])
  .transform((value) => String(value ?? "").trim())
  .refine((text) => AMOUNT.test(text))
  .transform((text) => (text === "" ? null : Number(text)));

const levyAllowance = amount.refine(
  (pounds) => pounds === null || (Number.isInteger(pounds) && pounds <= MAX_LEVY_ALLOWANCE),
);

/** The keys come from the client, so only years are accepted. */
function byStartYear<Year extends z.ZodType>(year: Year) {
  return z.record(z.string().regex(/^20\d\d$/u), year);
}

const text = z.string().trim();
const bankAccount = z
  .object({
    holder: text,
    accountNo: text,
    sortCode: text,
    buildingSocRef: text.min(1).optional(),
  })
  .superRefine((account, context) => {
    const error = accountErrors(account).find(([, applies]) => applies);
    if (error) context.addIssue({ code: "custom", message: error[0] });
  });

export const epsSettings = z
  .object({
    serByYear: byStartYear(
      z.object({
        eligible: z.boolean(),
        source: z.literal("declared").optional(),
        previousYearNics: amount.optional(),
      }),
    ),
    levy: z.object({ liable: z.boolean(), annualAllowance: levyAllowance.optional() }),
    annualScheme: z.object({ payMonth: z.int().min(1).max(12) }).nullable(),
    payePaymentFrequency: z.enum(["monthly", "quarterly"]),
    bankAccount: bankAccount.nullable(),
    epsBroughtForward: byStartYear(
      z.object({
        paid: z.partialRecord(z.enum(Object.keys(YTD_FIELD) as StatutoryType[]), amount).optional(),
        payBill: amount.optional(),
        eaClaimed: z.boolean().optional(),
        levyReported: z.boolean().optional(),
        cisSetOff: amount.optional(),
      }),
    ),
  })
  .partial() satisfies z.ZodType<RtiSettings>;
