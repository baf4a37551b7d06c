/** The registration form, without the password. */
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { z } from "zod";

const LONGEST = 500;

/** The form sends every field; what was left empty counts as not given. */
function unlessEmpty<T extends z.ZodType>(type: T) {
  // Runs before the type's own checks: an empty optional field passes as undefined, while a
  // required one fails. Blanks such as " " aren't caught here; `required` trims them and then
  // refuses the empty rest.
  return z.preprocess((value) => (value === "" || value === null ? undefined : value), type);
}

const required = unlessEmpty(z.string().trim().min(1).max(LONGEST));
const typed = unlessEmpty(z.string().trim().max(LONGEST).optional());
/**
 * The check comes before the conversion, so "2019-02-30" is refused instead of becoming an invalid
 * date. "2019-02-28" becomes midnight UTC, whatever the server's time zone.
 */
const day = unlessEmpty(
  z
    .string()
    .refine((text) => parseDate(text) !== null)
    .transform((text) => new Date(`${parseDate(text)}T00:00:00Z`))
    .optional(),
);

const shared = {
  /** The sign-in address. */
  email: required,
  firstName: required,
  lastName: required,
  title: unlessEmpty(z.enum(["Mr", "Mrs", "Miss"]).optional()),
  gender: unlessEmpty(z.enum(["male", "female", "other"]).optional()),
  companyTelephone: typed,
  companyEmail: typed,
  companyCity: typed,
  companyPostcode: typed,
  companyFullAddress: typed,
};

/**
 * `type` selects the fields that count, and others are dropped. An agent can therefore send an
 * empty `companyName`, which would fail for an employer.
 */
export const registrationForm = z.discriminatedUnion("type", [
  z.object({
    type: z.literal("agent"),
    ...shared,
    agentName: required,
    payeAgentIdCode: typed,
    agentGatewayIdentifier: typed,
    agentGatewayPassword: typed,
  }),
  z.object({
    type: z.literal("employer"),
    ...shared,
    companyName: required,
    companyRegistrationNumber: typed,
    establishmentDate: day,
    payeReference1: typed,
    payeReference2: typed,
    accountOfficeReference: typed,
    utrNumber: typed,
    taxYear: typed,
    taxNumber: typed,
  }),
]);

export type RegistrationForm = z.infer<typeof registrationForm>;
