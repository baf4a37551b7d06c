/** Prepares a validated mapping for storage by dropping any unknown fields that a client sent. */
import type { ColumnMapping, MappedColumn, MappedPayCode } from "@quorvex/contracts/hoursImport";
import { isSlot } from "./checkMapping.ts";
import { hasIdColumn } from "./idColumn.ts";
import { byKey } from "./templates.ts";

export function mappedColumn(column: MappedColumn): MappedColumn {
  const { source, target, kind, multiplier, slot, flag, isIncluded } = column;
  return {
    source,
    target,
    ...(kind && { kind }),
    ...(multiplier !== undefined && { multiplier }),
    ...(slot && { slot }),
    ...(flag && { flag }),
    ...(typeof isIncluded === "boolean" && { isIncluded }),
  };
}

function payCodeOf({ source, kind, multiplier }: MappedPayCode): MappedPayCode {
  return { source, kind, ...(multiplier !== undefined && { multiplier }) };
}

export function cleanMapping(checked: ColumnMapping): ColumnMapping {
  const { layout, format, columns, payCodes, defaultKind, slotRateFallback, people } = checked;
  const { dateFormat, hoursFormat, decimal, headerRow } = format;
  return {
    template: byKey(checked.template)?.key ?? null,
    layout,
    format: { dateFormat, hoursFormat, decimal: decimal || "dot", headerRow: headerRow ?? 1 },
    columns: columns.map(mappedColumn),
    payCodes: (payCodes ?? []).map(payCodeOf),
    defaultKind: defaultKind || "normal",
    ...(isSlot(slotRateFallback?.slot) && { slotRateFallback: { slot: slotRateFallback.slot } }),
    ...(people &&
      !hasIdColumn(checked) && {
        people: people.map(({ name, employeeId }) => ({ name, employeeId })),
      }),
  };
}
