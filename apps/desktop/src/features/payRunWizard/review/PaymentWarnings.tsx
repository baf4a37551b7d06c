import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { ReviewedRow } from "./reviewRun.ts";

const MOST_NAMES = 10;

/** The people of each warning. A whole group of employees often has the same one. */
function peopleByWarning(rows: readonly ReviewedRow[]): Map<string, string[]> {
  const people = new Map<string, string[]>();
  for (const { name, warnings = [] } of rows)
    for (const { text } of warnings) people.set(text, [...(people.get(text) ?? []), name]);
  return people;
}

interface Props {
  rows: readonly ReviewedRow[];
  onOpen: (id: string) => void;
  onRemove: (ids: readonly string[]) => void;
}

/** Names everybody whose payment should be checked, because the table below may have many pages. */
export function PaymentWarnings({ rows, onOpen, onRemove }: Props) {
  const t = useT(texts);
  const warned = rows.filter(({ warnings = [] }) => warnings.length > 0);
  const tooSoon = warned
    .filter(({ warnings }) => warnings?.some(({ name }) => name === "tooSoon"))
    .map(({ id }) => id);
  const [first] = warned;
  if (!first) return null;
  return (
    <Banner
      tone="warning"
      title={t("warnings.title", { count: warned.length })}
      actions={
        <>
          {tooSoon.length > 0 && (
            <Button size="sm" onClick={() => onRemove(tooSoon)}>
              {t("warnings.removePaid", { count: tooSoon.length })}
            </Button>
          )}
          <Button size="sm" onClick={() => onOpen(first.id)}>
            {t("refusals.showFirst")}
          </Button>
        </>
      }
    >
      <ul className="mt-1 flex flex-col gap-1">
        {[...peopleByWarning(warned)].map(([text, names]) => (
          <li key={text}>
            <span className="font-medium">{names.slice(0, MOST_NAMES).join(", ")}</span>
            {names.length > MOST_NAMES &&
              ` ${t("warnings.others", { count: names.length - MOST_NAMES })}`}
            {": "}
            {text}
          </li>
        ))}
      </ul>
    </Banner>
  );
}
