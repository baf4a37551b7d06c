/*
 * Lists the values of a phone request that the form couldn't take over, so that the clerk can deal
 * with them by hand.
 */
import { Banner } from "@quorvex/ui/Banner";
import { useT } from "../../shared/i18n/language.tsx";
import { type ApplyContext, unmappedLines } from "./applyContext.ts";
import { texts } from "./texts.ts";

export function UnmappedValues({ context }: { context: ApplyContext }) {
  const t = useT(texts);
  const lines = unmappedLines(context, t);
  // Nothing left over means no banner; a line without a readable value shows its label alone.
  if (lines.length === 0) return null;
  return (
    <Banner tone="warning" title={t("employees.apply.unmapped")}>
      <ul>
        {lines.map(({ label, value }) => (
          <li key={label}>{value ? `${label}: ${value}` : label}</li>
        ))}
      </ul>
    </Banner>
  );
}
