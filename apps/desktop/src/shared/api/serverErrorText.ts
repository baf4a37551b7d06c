import { formatDate, formatInstantDate, formatTime } from "../formats/dates.ts";
import { NO_VALUE } from "../formats/money.ts";
import { pickServerMessage } from "../i18n/serverMessage.ts";
import { sharedTexts, type TextSource, type Translator } from "../i18n/translate.ts";
import { type Failure, isUnanswered, toFailure } from "./failure.ts";

interface Existing {
  existing?: { name?: string; payrollId?: string };
}

type Refusal = Failure<Existing & { data: Existing & { leavingDate?: string }; detail: string }>;

/** The server's own words name the person, the date or the year, so they say more than ours. */
const SERVER_WORDS_FIRST = new Set<string | undefined>([
  "PAYMENT_REPEATED",
  "PAYMENT_DATE_TOO_EARLY",
  "TAX_YEAR_RATES_MISSING",
  "ADJ_NET_NEGATIVE",
]);

function textWithDetails(refusal: Refusal, t: Translator): string | undefined {
  const { code, existing, data, detail } = refusal;
  // The server says what to do if somebody was never a director.
  if (code === "DIRECTOR_CEASED_ON_REQUIRED" && detail === "openingYtd")
    return pickServerMessage(refusal, t.language);
  if (code === "REHIRE_DATES_OVERLAP") {
    const date = data?.leavingDate ? formatDate(data.leavingDate) : "";
    return t("serverErrors.rehireDatesOverlap", { date });
  }
  if (code === "CLOCK_WRONG") {
    const now = new Date();
    return t("serverErrors.clockWrong", { date: formatInstantDate(now), time: formatTime(now) });
  }
  if (code !== "NINO_IN_USE") return undefined;
  const holder = existing ?? data?.existing;
  if (!holder) return t("serverErrors.ninoInUse");
  return t("serverErrors.ninoInUseSameEmployer", {
    name: holder.name || NO_VALUE,
    payrollId: holder.payrollId || NO_VALUE,
  });
}

function textOfStatus(statusCode: number, t: Translator): string | undefined {
  return t.find(`httpErrors.${statusCode >= 500 && statusCode !== 503 ? 500 : statusCode}`);
}

/**
 * The text that a user reads for anything that a call or a store action has thrown; "" for no error.
 * A feature can word a code itself: `serverErrors: { THE_CODE: "…" }` in its own texts.
 * `fallback` says what failed ("The note couldn't be saved.") if the server's message can't be shown.
 */
export function serverErrorText(error: unknown, t: TextSource, fallback?: string): string {
  if (!error) return "";
  const failure: Refusal = toFailure(error);
  const { code, statusCode, unconfirmed } = failure;
  const shared = sharedTexts[t.language];
  if (unconfirmed) return shared(`unconfirmed.${unconfirmed}`);
  const ofCode = textWithDetails(failure, shared) ?? t.find(`serverErrors.${code ?? ""}`);
  const ofServer = pickServerMessage(failure, t.language);
  const whatFailed = fallback ?? failure.fallback;

  if (!isUnanswered(failure)) {
    // The limiters send no code, and most of them write Turkish alone.
    const ofLimit = statusCode === 429 && !code ? shared("httpErrors.429") : undefined;
    const text = SERVER_WORDS_FIRST.has(code)
      ? ofServer || ofCode
      : (ofCode ?? ofLimit ?? ofServer);
    if (text) return text;
  }
  const why = ofCode ?? textOfStatus(statusCode, shared);
  return [whatFailed, why].filter(Boolean).map(asSentence).join(" ") || shared("common.failed");
}

function asSentence(text = ""): string {
  return /[.!?…]$/u.test(text) ? text : `${text}.`;
}
