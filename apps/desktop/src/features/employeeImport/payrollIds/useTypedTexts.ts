import { normaliseTaxCode } from "@quorvex/rules/paye/taxCode";
import { startTransition, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import type { FieldKey } from "../core/fields.ts";
import { texts } from "../texts.ts";
import type { PlannedRow } from "./plannedRow.ts";
import type { IdPlan } from "./useIdPlan.ts";

export type OnType = (row: PlannedRow, key: FieldKey, text: string) => void;

/**
 * The plan gets a text only when the focus leaves its field. Until the text is checked, `withTyped` leaves out the problem that it
 * mends.
 */
export function useTypedTexts(ids: IdPlan) {
  const t = useT(texts);
  const [typed, setTyped] = useState<ReadonlyMap<number, { key: FieldKey; text: string }>>(
    new Map(),
  );
  // In a transition, so that a long list doesn't delay the keystroke.
  const onType: OnType = ({ index }, key, text) =>
    startTransition(() => setTyped((all) => new Map(all).set(index, { key, text: text.trim() })));

  function withTyped(row: PlannedRow): PlannedRow {
    const { key, text = "" } = typed.get(row.index) ?? {};
    if (!key || (text === ids.textAt(row, key) && !ids.isChecking)) return row;
    if (key === "payrollId" && text) {
      const required = t("idStep.issues.required");
      return { ...row, issues: row.issues.filter((issue) => issue !== required) };
    }
    const isCode = key === "taxCode" && normaliseTaxCode(text).ok;
    return isCode
      ? { ...row, fields: row.fields.map((field) => (field.key === key ? { key } : field)) }
      : row;
  }
  return { onType, withTyped };
}
