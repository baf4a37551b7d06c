import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { FormGrid } from "@quorvex/ui/Form";
import { TextInput, type TextInputProps } from "@quorvex/ui/TextInput";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts as formTexts } from "../../employeeForms/texts.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "../core/fields.ts";
import { fieldLabel } from "../core/problemText.ts";
import { texts } from "../texts.ts";
import { chosenOption, optionsOf } from "./fieldOptions.ts";
import type { FieldToMend, PlannedRow } from "./plannedRow.ts";
import type { IdPlan } from "./useIdPlan.ts";
import type { OnType } from "./useTypedTexts.ts";

/**
 * A press on the next field moves the focus before the button is up. What `run` changes on the page would move that field away, and
 * the press wouldn't count as a click.
 */
function afterPress(run: () => void) {
  const isPressed = document.querySelector(":active") !== null;
  if (isPressed) window.addEventListener("pointerup", run, { capture: true, once: true });
  else run();
}

interface LateInputProps extends Omit<TextInputProps, "onChange"> {
  onCommit: (text: string) => void;
  /** Runs at each keystroke, for what the page says of the field. */
  onDraft: (text: string) => void;
}

/** Keeps what is typed to itself until the focus leaves, so a keystroke doesn't check the whole file again. */
export function LateInput({ value, onCommit, onDraft, ...props }: LateInputProps) {
  const [draft, setDraft] = useState<string>();

  function commit() {
    if (draft !== undefined && draft.trim() !== value) onCommit(draft.trim());
    setDraft(undefined);
  }
  return (
    <TextInput
      {...props}
      size="sm"
      value={draft ?? value}
      onChange={(text) => {
        setDraft(text);
        onDraft(text);
      }}
      onBlur={() => afterPress(commit)}
      onKeyDown={({ key }) => key === "Enter" && commit()}
    />
  );
}

/** The NI letter depends on the age: C is for pensioners, M for people under 21. Each new employee signs a statement. */
const PERSONAL: ReadonlySet<FieldKey> = new Set([
  ...EMPLOYEE_IMPORT_FIELDS.filter(({ category }) => category === "personal").map(({ key }) => key),
  "nicCategory",
  "starterType",
]);

/** A file without a column for the pay frequency, or with an unknown pension scheme, would need the same choice for everybody. */
function SameForOthers({ row, field, ids }: { row: PlannedRow; field: FieldKey; ids: IdPlan }) {
  const t = useT(texts);
  const text = ids.textAt(row, field);
  if (!text || !ids.isCorrected(row, field) || PERSONAL.has(field)) return null;
  const cell = ids.textAt(row, field, false);
  const others = ids.plan.filter(
    (one) =>
      one.fields.some(({ key }) => key === field) &&
      !ids.isCorrected(one, field) &&
      ids.textAt(one, field) === cell,
  );
  if (others.length === 0) return null;
  const indexes = others.map(({ index }) => index);
  return (
    <Button size="sm" variant="link" onClick={() => ids.correct(indexes, field, text)}>
      {t(cell ? "idStep.sameForAlike" : "idStep.sameForOthers", { count: others.length, cell })}
    </Button>
  );
}

type FieldProps = { row: PlannedRow; field: FieldToMend; ids: IdPlan; onType: OnType };

function MendField({ row, field: { key, error, warning }, ids, onType }: FieldProps) {
  const t = useT(texts);
  const formT = useT(formTexts);
  const text = ids.textAt(row, key);
  const options = optionsOf(key, formT);
  const props = {
    label: fieldLabel(key, t),
    error,
    hint: warning && <span className="font-medium text-warning">{warning}</span>,
  };
  return options ? (
    <div className="space-y-1">
      <CustomSelect
        {...props}
        size="sm"
        options={options}
        placeholder={text || undefined}
        value={chosenOption(key, text)}
        onChange={(value) => ids.correct([row.index], key, value)}
      />
      <SameForOthers row={row} field={key} ids={ids} />
    </div>
  ) : (
    <LateInput
      {...props}
      value={text}
      onDraft={(typed) => onType(row, key, typed)}
      onCommit={(typed) => ids.correct([row.index], key, typed)}
    />
  );
}

interface Props {
  row: PlannedRow;
  ids: IdPlan;
  onEnter: () => void;
  onType: OnType;
}

export function MendFields({ row, ids, onEnter, onType }: Props) {
  return (
    <fieldset aria-label={row.name} className="min-w-0">
      <div onFocus={onEnter}>
        <FormGrid columns={3}>
          {row.fields.map((field) => (
            <MendField key={field.key} row={row} field={field} ids={ids} onType={onType} />
          ))}
        </FormGrid>
      </div>
    </fieldset>
  );
}
