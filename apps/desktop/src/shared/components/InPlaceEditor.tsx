import { DateInput } from "@quorvex/ui/DateInput";
import { Draft } from "@quorvex/ui/Draft";
import { Field } from "@quorvex/ui/Field";
import { focusUnreadable } from "@quorvex/ui/formState.ts";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { controlClass } from "@quorvex/ui/styles.ts";
import { Textarea, TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from "react";
import { serverErrorText } from "../api/serverErrorText.ts";
import { NO_VALUE } from "../formats/money.ts";
import { useAction } from "../hooks/useAction.ts";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

/** How a value is typed. A day, an amount and a number are read like those of a form. */
export type InPlaceKind = "text" | "lines" | "day" | "money" | "number" | readonly Option[];
type Option = { value: string; label: string };

interface Props {
  label: string;
  kind?: InPlaceKind | undefined;
  /** A day as YYYY-MM-DD, a number with a decimal point, "" for nothing. */
  value: string;
  /** Another value that a refusal may have been about: when it changes, a refused text is saved again. */
  dependsOn?: string | undefined;
  /** Rejects if the text wasn't saved. */
  onSave: (text: string) => Promise<unknown>;
  /** After a key, the focus belongs on the value. */
  onClose: (byKey: boolean) => void;
}

/**
 * Edits one value where it is shown. Enter and leaving save it, and Escape drops it. The editor closes when the
 * value is saved: text that can't be read or was refused stays.
 */
export function InPlaceEditor(props: Props) {
  const { label, kind = "text", value, dependsOn, onSave, onClose } = props;
  const t = useT(sharedTexts);
  const box = useRef<HTMLDivElement>(null);
  // A colleague's save can change the value while the editor is open.
  const [opening] = useState(value);
  const [text, setText] = useState(opening);
  const [refused, setRefused] = useState<string | null>(null);
  // The browser sends a blur when the input is removed.
  const isClosed = useRef(false);
  const problemOf = (error: unknown) => serverErrorText(error, t, t("common.saveError"));
  const save = useAction(
    async (byKey: boolean) => {
      await onSave(text);
      close(byKey);
    },
    {
      onError(failure) {
        setRefused(text);
        // The user has gone to another page or tab meanwhile.
        if (!box.current?.checkVisibility()) toast.error(`${label}: ${problemOf(failure)}`);
      },
    },
  );

  useEffect(() => {
    const input = box.current?.querySelector<HTMLInputElement>("input, textarea, select");
    input?.focus();
    if (input instanceof HTMLInputElement) input.select();
  }, []);

  function close(byKey: boolean) {
    isClosed.current = true;
    // During a save the user may have gone on to another field.
    onClose(byKey && box.current?.contains(document.activeElement) === true);
  }

  function finish(byKey: boolean) {
    if (isClosed.current || save.pending) return;
    if (box.current?.querySelector("[data-unreadable]")) return;
    if (text === opening) close(byKey);
    // Leaving the field for another page must not send a refused text again: the page's question would be skipped.
    else if (byKey || text !== refused) save.run(byKey);
  }

  const saveRefused = useEffectEvent(() => {
    if (text === refused) save.run(false);
  });
  const knownOther = useRef(dependsOn);
  useEffect(() => {
    if (knownOther.current === dependsOn) return;
    knownOther.current = dependsOn;
    saveRefused();
  }, [dependsOn]);

  const field = {
    label,
    hideLabel: true,
    error: text === refused && problemOf(save.error),
    readOnly: save.pending,
  };
  const number = {
    ...field,
    size: "sm" as const,
    value: text === "" ? null : Number(text),
    onChange: (typed: number | null) => setText(typed === null ? "" : String(typed)),
  };

  function control() {
    if (kind === "lines") return <Textarea {...field} rows={3} value={text} onChange={setText} />;
    if (kind === "money") return <MoneyInput {...number} />;
    if (kind === "number") return <NumberInput {...number} />;
    if (kind === "day") return <DateInput {...field} size="sm" value={text} onChange={setText} />;
    if (kind === "text") return <TextInput {...field} size="sm" value={text} onChange={setText} />;
    return (
      <Field {...field}>
        {(labelled) => (
          <select
            {...labelled}
            value={text}
            onChange={(event) => setText(event.target.value)}
            className={controlClass("sm")}
          >
            {!kind.some((option) => option.value === opening) && (
              <option value={opening}>{NO_VALUE}</option>
            )}
            {kind.map((option) => (
              <option key={option.value} value={option.value}>
                {option.label}
              </option>
            ))}
          </select>
        )}
      </Field>
    );
  }

  function onKeyDown(event: KeyboardEvent) {
    const isEnter = event.key === "Enter" && !event.shiftKey;
    if (!isEnter && event.key !== "Escape") return;
    // The focus moves to the value's button, which must not receive this key.
    event.preventDefault();
    if (!isEnter) close(true);
    else if (!focusUnreadable(box.current)) finish(true);
  }

  return (
    <Draft
      isChanged={text !== opening && !save.pending}
      onTake={() => finish(false)}
      className="grow py-0.5"
    >
      <div
        ref={box}
        role="presentation"
        onKeyDown={onKeyDown}
        // The button of a calendar belongs to the input.
        onBlur={({ currentTarget, relatedTarget }) =>
          !currentTarget.contains(relatedTarget) && finish(false)
        }
      >
        {control()}
      </div>
    </Draft>
  );
}
