"use client";

import type { FactorType, UnlockMethod, ViewType } from "@quorvex/contracts/publicLink";
import { useState } from "react";
import { unlockRouteFor, viewPathFor } from "../../lib/documentTypes.ts";
import { readJsonBody } from "../../lib/http.ts";
import type { Messages } from "../../lib/i18n/catalogue.ts";
import type { Locale } from "../../lib/i18n/locale.ts";
import {
  dateAnswer,
  type DateParts,
  MAX_ANSWER_LENGTH,
  refusalText,
} from "../../lib/unlockAnswer.ts";
import type { UnlockResponse } from "../../types/document.ts";
import { Alert, Spinner, Status } from "../Notice.tsx";
import { PRIMARY_BUTTON } from "../styles.ts";
import { TextField } from "../TextField.tsx";
import { useIsHydrated } from "../useIsHydrated.ts";
import { DateOfBirthFields } from "./DateOfBirthFields.tsx";
import { MethodChoice } from "./MethodChoice.tsx";
import { useKeepsCookies } from "./useKeepsCookies.ts";

interface UnlockFormProps {
  type: ViewType;
  token: string;
  /**
   * "employee" leaves the choice to `methods`; any other factor is itself the method asked for.
   */
  factor: FactorType;
  methods: UnlockMethod[];
  lockedUntil: string | null;
  locale: Locale;
  texts: Messages["unlock"];
}

/**
 * A failed request gives an empty object instead of an exception. The form shows that as a refusal
 * without a code, and the visitor can try again.
 */
async function sendAnswer(
  route: string,
  method: UnlockMethod,
  value: string,
): Promise<Partial<UnlockResponse>> {
  try {
    const headers = { "Content-Type": "application/json" };
    const body = JSON.stringify({ method, value });
    return await readJsonBody(await fetch(route, { method: "POST", headers, body }));
  } catch {
    return {};
  }
}

export function UnlockForm({
  type,
  token,
  factor,
  methods,
  lockedUntil,
  locale,
  texts,
}: UnlockFormProps) {
  // The hooks stand above the early returns, because React needs them in the same order on every
  // render.
  const isHydrated = useIsHydrated();
  const keepsCookies = useKeepsCookies();
  // Undefined if an employee's link offers no method, which ends in the `errorNoMethod` alert
  // below. Being initial state, it doesn't follow later changes of the props.
  const [method, setMethod] = useState(factor === "employee" ? methods[0] : factor);
  const [text, setText] = useState("");
  const [date, setDate] = useState({ day: "", month: "", year: "" });
  /** The date with which the button was pressed although it is none. */
  const [refusedDate, setRefusedDate] = useState<DateParts | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [outcome, setOutcome] = useState<Partial<UnlockResponse> | null>(
    lockedUntil ? { success: false, code: "LOCKED", lockedUntil } : null,
  );
  // Without its cookie, a right answer would lead back to the question.
  if (!keepsCookies) return <Alert>{texts.errorCookies}</Alert>;
  // An empty list stops the form even if `factor` names a method. The first test also rules out
  // undefined for the code below.
  if (!method || methods.length === 0) return <Alert>{texts.errorNoMethod}</Alert>;

  const value = method === "dob" ? dateAnswer(date) : text.trim();
  // A date is filled once each part has a digit, valid or not: 2, 7, 91 enables the button, and
  // pressing it shows the error instead of sending anything.
  const isFilled = method === "dob" ? Object.values(date).every(Boolean) : value !== "";
  // After a success the button stays disabled while the page is being replaced, so the same answer
  // isn't sent twice.
  const canSend = isFilled && !isBusy && !outcome?.success;

  const submit = async (): Promise<void> => {
    // Clears the last refusal first, so that an old message doesn't stand beside a new attempt.
    setOutcome(null);
    // Only a date can be empty here, since an empty text doesn't pass `canSend`. The object itself
    // is kept, not a copy: the form compares `date === refusedDate`, so the refusal lapses with
    // the next edit, which creates a new object.
    if (value === "") return setRefusedDate(date);
    setBusy(true);
    const answer = await sendAnswer(unlockRouteFor(type, token), method, value);
    setOutcome(answer);
    setBusy(false);
    // One full load: a client-side navigation followed by a refresh would count two views.
    if (answer.success === true) location.replace(viewPathFor(type, token));
  };

  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        if (canSend) void submit();
      }}
    >
      <fieldset disabled={!isHydrated} className="flex min-w-0 flex-col gap-4">
        {factor === "employee" && methods.length > 1 && (
          <MethodChoice methods={methods} value={method} onChange={setMethod} texts={texts} />
        )}
        {method === "dob" ? (
          <DateOfBirthFields
            value={date}
            onChange={setDate}
            isRefused={date === refusedDate}
            texts={texts}
          />
        ) : (
          <TextField
            label={texts[`${method}Label`]}
            hint={texts[`${method}Hint`]}
            value={text}
            onChange={setText}
            maxLength={MAX_ANSWER_LENGTH}
            inputMode={method === "utr" ? "numeric" : "text"}
            autoCapitalize={method === "code" ? "none" : "characters"}
            autoComplete="off"
            spellCheck={false}
          />
        )}
        {outcome?.success === true && <Status>{texts.unlocked}</Status>}
        {/* A lock's end is shown in the browser's time zone, which the server doesn't know. */}
        {isHydrated && outcome && outcome.success !== true && (
          <Alert>{refusalText({ ...outcome, success: false }, texts, locale)}</Alert>
        )}
        <button type="submit" disabled={!canSend} className={PRIMARY_BUTTON}>
          {isBusy && <Spinner />}
          {isBusy ? texts.submitting : texts.submit}
        </button>
      </fieldset>
    </form>
  );
}
