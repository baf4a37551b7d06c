import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { useT } from "../../../shared/i18n/language.tsx";
import { firstNames } from "../parts/firstNames.ts";
import { texts } from "../texts.ts";
import type { ReviewedRow } from "./reviewRun.ts";

interface Warned {
  id: string;
  name: string;
  detail?: string;
}

const isLongList = (people: readonly Warned[]) => people.some(({ detail }) => detail);

/**
 * The people of each warning, or of each advice. A whole group of employees often has the same one. Lists with a line a
 * person come last, so that they don't hide the others.
 */
function peopleByWarning(rows: readonly ReviewedRow[]): [text: string, Warned[]][] {
  const people = new Map<string, Warned[]>();
  for (const { id, name, warnings = [] } of rows)
    for (const { text, parts } of warnings) {
      const shared = parts?.advice ?? text;
      people.set(shared, [...(people.get(shared) ?? []), { id, name, detail: parts?.detail }]);
    }
  return [...people].toSorted(([, a], [, b]) => Number(isLongList(a)) - Number(isLongList(b)));
}

function SharedWarning({ text, people }: { text: string; people: readonly Warned[] }) {
  const t = useT(texts);
  if (isLongList(people))
    return (
      <li>
        {text}
        <ul className="mt-0.5 ml-4 list-disc">
          {people.map(({ id, name, detail }) => (
            <li key={id}>
              <span className="font-medium">{name}</span>: {detail}
            </li>
          ))}
        </ul>
      </li>
    );
  const names = people.map(({ name }) => name);
  return (
    <li>
      <span className="font-medium">{firstNames(names, t)}</span>
      {": "}
      {text}
    </li>
  );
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
    <Banner tone="warning" title={t("warnings.title", { count: warned.length })}>
      <ul className="mt-1 flex flex-col gap-1">
        {peopleByWarning(warned).map(([text, people]) => (
          <SharedWarning key={text} text={text} people={people} />
        ))}
      </ul>
      <div className="mt-2.5 mb-1 flex flex-wrap gap-2">
        {tooSoon.length > 0 && (
          <Button size="sm" onClick={() => onRemove(tooSoon)}>
            {t("warnings.removePaid", { count: tooSoon.length })}
          </Button>
        )}
        <Button size="sm" onClick={() => onOpen(first.id)}>
          {t("refusals.showFirst")}
        </Button>
      </div>
    </Banner>
  );
}
