import { Button } from "@quorvex/ui/Button";
import type { MouseEvent } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { type Advice, changeText } from "../payment/advice.ts";
import { adviceSettled } from "../run/runState.ts";
import type { Dispatch } from "../run/usePayrollRun.ts";
import { texts } from "../texts.ts";

export interface Advised {
  /** The employee's id. */
  id: string;
  advice: Advice;
}

interface Props {
  /** Everybody who has the same advice, each with their own sum. */
  people: readonly Advised[];
  dispatch: Dispatch;
}

/** Do what a warning advises, or say that nothing has to be changed. */
export function AdviceButtons({ people, dispatch }: Props) {
  const t = useT(texts);
  const [first] = people;
  if (!first) return null;
  const { changes, isDue = false } = first.advice;
  function settle({ detail: clicks }: MouseEvent, index?: number) {
    // The next warning takes this one's place, and would meet the second click of a double click.
    if (clicks > 1) return;
    for (const { id, advice } of people)
      dispatch(adviceSettled, id, {
        about: advice.about,
        ...(index !== undefined && advice.changes[index]),
      });
  }
  function labelOf(index: number): string {
    const labels = people.flatMap(({ advice }) => changeText(advice.changes[index] ?? {}, t));
    const [label = "", ...others] = new Set(labels);
    if (others.length > 0) return t("advice.forAll", { count: people.length });
    return people.length > 1 ? t("advice.forEach", { change: label }) : label;
  }
  return (
    <div className="flex flex-wrap gap-1.5">
      {changes.map((_change, index) => (
        <Button key={labelOf(index)} size="sm" onClick={(event) => settle(event, index)}>
          {labelOf(index)}
        </Button>
      ))}
      {!isDue && (
        <Button
          size="sm"
          variant={changes.length > 0 ? "ghost" : "secondary"}
          onClick={(event) => settle(event)}
        >
          {t(changes.length > 0 ? "advice.settled" : "advice.done")}
        </Button>
      )}
    </div>
  );
}
