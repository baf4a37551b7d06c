/** The system's own mails. Callers give variables, never text or HTML. */
import type { OwnerType } from "@quorvex/contracts/account";
import { CodedError } from "../../platform/codedError.ts";
import { button, formatTime, hello, paragraph, wrap } from "./layout.ts";

/** `firstName` may be empty. */
export interface SystemMailVars {
  "email-verify": { firstName: string; verifyUrl: string; expiresHours: number };
  "welcome-account": { firstName: string; accountType: OwnerType; loginEmail: string };
  "password-reset": { firstName: string; resetUrl: string; expiresMinutes: number };
  "password-changed": {
    firstName: string;
    changedAt: Date;
    /** The account owner set it for a team member. */
    byAgent: boolean;
    /**
     * Read only when `byAgent` is true; if it is missing or empty, the mail says "The owner of
     * your account".
     */
    agentName?: string;
  };
}
export type SystemTemplate = keyof SystemMailVars;

/**
 * `required` and `secret` can only name variables of the template's own type, so renaming a
 * variable in `SystemMailVars` makes the compiler point at the entries here.
 */
interface Template<Vars> {
  subject: string;
  body(vars: Vars): string[];
  required: readonly (keyof Vars)[];
  /** Whoever has one of these can act for the person: they are in the mail and nowhere else. */
  secret: readonly (keyof Vars)[];
}

export interface RenderedMail {
  subject: string;
  html: string;
  text: string;
}

/**
 * The mapped type demands an entry for each key of `SystemMailVars`, so a new mail doesn't compile
 * until it has a subject, a body and both lists.
 */
const SYSTEM: { readonly [Key in SystemTemplate]: Template<SystemMailVars[Key]> } = {
  "email-verify": {
    subject: "Confirm your email address for Quorvex",
    body: ({ firstName, verifyUrl, expiresHours }) => [
      hello(firstName),
      paragraph("Please confirm that this is your email address. After that you can sign in."),
      button(verifyUrl, "Confirm my email address"),
      paragraph(`The link works once, within ${expiresHours} hours.`),
      paragraph("If you did not create a Quorvex account, please ignore this email."),
    ],
    required: ["verifyUrl"],
    secret: ["verifyUrl"],
  },
  "welcome-account": {
    subject: "Welcome to Quorvex",
    body: ({ firstName, accountType, loginEmail }) => [
      hello(firstName),
      paragraph(`Your email address is confirmed and your ${accountType} account is ready.`),
      paragraph(`Sign in to the Quorvex application as ${loginEmail} with your password.`),
    ],
    required: ["accountType", "loginEmail"],
    secret: [],
  },
  "password-reset": {
    subject: "Choose your Quorvex password",
    body: ({ firstName, resetUrl, expiresMinutes }) => [
      hello(firstName),
      paragraph("With this link you choose a new password for your Quorvex account."),
      button(resetUrl, "Choose a password"),
      paragraph(
        `The link works once, within ${expiresMinutes} minutes. Later, ask for another one with “Forgot password” on the sign-in screen.`,
      ),
      paragraph("If you did not ask for this, please ignore this email."),
    ],
    required: ["resetUrl"],
    secret: ["resetUrl"],
  },
  "password-changed": {
    subject: "Your Quorvex password was changed",
    body: ({ firstName, changedAt, byAgent, agentName }) => [
      hello(firstName),
      paragraph(
        byAgent
          ? `${agentName || "The owner of your account"} set a new password for you on ${formatTime(changedAt)}. Ask them for it; you will choose your own when you sign in.`
          : `The password of your Quorvex account was changed on ${formatTime(changedAt)}.`,
      ),
      paragraph(
        "If you did not expect this, use “Forgot password” on the sign-in screen now to choose a new one.",
      ),
    ],
    required: ["changedAt"],
    secret: [],
  },
};

/**
 * 0 and false count as given, so a required number or flag may hold them.
 */
function isMissing(value: unknown): boolean {
  return value === undefined || value === null || value === "";
}

/**
 * Checks the key, then the required variables, and only then builds the body, so a mail is never
 * rendered around an empty link. Both errors are thrown before anything is returned to the caller.
 */
export function render<Key extends SystemTemplate>(
  key: Key,
  vars: SystemMailVars[Key],
): RenderedMail {
  // The type doesn't bind a key that arrives at run time. `hasOwn` also refuses inherited names
  // such as "toString", which a plain lookup would find.
  if (!Object.hasOwn(SYSTEM, key)) {
    throw new CodedError("MAIL_TEMPLATE_UNKNOWN", `Unknown mail template: ${key.slice(0, 40)}`);
  }
  const template: Template<SystemMailVars[Key]> = SYSTEM[key];
  const missing = template.required.filter((name) => isMissing(vars[name]));
  if (missing.length > 0) {
    // Names the variables but not their values. An empty `resetUrl` gives "Template password-reset
    // needs: resetUrl".
    throw new CodedError("MAIL_TEMPLATE_VARS", `Template ${key} needs: ${missing.join(", ")}`);
  }
  // The body's pieces are joined into one string, from which `wrap` makes the remaining fields of
  // the mail, `html` and `text`.
  return { subject: template.subject, ...wrap(template.body(vars).join("\n")) };
}

/** The variables that may be stored and logged. */
export function publicVars<Key extends SystemTemplate>(
  key: Key,
  vars: SystemMailVars[Key],
): Partial<SystemMailVars[Key]> {
  const { secret }: Template<SystemMailVars[Key]> = SYSTEM[key];
  // Filters by name, not by value: for "password-reset", `firstName` and `expiresMinutes` stay and
  // `resetUrl` goes. A variable that isn't listed as secret passes, so a new link or code must be
  // added to its template's `secret`.
  const open = Object.entries(vars).filter(
    ([name]) => !(secret as readonly string[]).includes(name),
  );
  // `Object.fromEntries` loses the key types, hence the cast; it is `Partial` because the secret
  // variables are gone.
  return Object.fromEntries(open) as Partial<SystemMailVars[Key]>;
}
