/*
 * Shows progress through a sequence as an ordered list, comparing each step's index with current.
 * Lower indexes are done and get a check mark, the equal one is highlighted, and higher ones are
 * outlined. The caller owns current, so a click on a step only reports its index through onSelect.
 * Step names serve as React keys and must differ from each other.
 */
import { Check, type LucideIcon } from "lucide-react";
import { cn } from "./cn.ts";
import { useWords } from "./words.ts";

type Props = {
  label: string;
  steps: readonly string[];
  /** Counted from 0. */
  current: number;
  /** Makes the completed steps buttons. */
  onSelect?: (step: number) => void;
  /** With `onSelect`: later steps are buttons too, as in an edit wizard. */
  anyOrder?: boolean;
  /** The first step shows this icon, and the numbers start at the second step. */
  leadIcon?: LucideIcon;
};

/** When room is short only the current step keeps its name on screen. */
export function Stepper({ label, steps, current, onSelect, anyOrder, leadIcon: Lead }: Props) {
  const words = useWords();
  // The more steps, the wider the list must be before all names show. Six steps hide them below
  // the 4xl container width, four below xl and three below sm. A lead icon moves the first limit
  // up by one, so five steps with an icon still use xl.
  const hideName =
    steps.length > (Lead ? 5 : 4)
      ? "@max-4xl:sr-only"
      : steps.length > 3
        ? "@max-xl:sr-only"
        : "@max-sm:sr-only";

  return (
    <ol aria-label={label} className="@container flex w-full items-center gap-2.5">
      {steps.map((name, step) => {
        // With current equal to steps.length each step is done and none is highlighted.
        const done = step < current;
        // Without onSelect no step is a button; with anyOrder the current step is one too.
        const selectable = onSelect && (done || anyOrder);
        // Index 0 is falsy, so with a lead icon the first step falls through to it and index 1
        // shows 1; without one, index 1 shows 2.
        const mark = Lead ? step || <Lead className="size-3.5" /> : step + 1;
        const Step = selectable ? "button" : "span";
        return (
          <li
            key={name}
            aria-current={step === current ? "step" : undefined}
            className="relative flex flex-auto items-center gap-2.5 last:flex-none"
          >
            <Step
              {...(selectable && { type: "button", onClick: () => onSelect(step) })}
              className={cn(
                "flex items-center gap-2 rounded-md text-sm font-medium whitespace-nowrap",
                step === current ? "font-semibold" : "text-muted",
                selectable && "hover:text-ink",
              )}
            >
              <span
                aria-hidden
                className={cn(
                  "grid size-6 shrink-0 place-items-center rounded-full text-xs font-bold",
                  done && "bg-accent-soft text-accent-ink",
                  step === current && "bg-accent text-white",
                  step > current && "border border-line-strong",
                )}
              >
                {done ? <Check className="size-3.5 stroke-3" /> : mark}
              </span>
              <span className={cn(step !== current && hideName)}>{name}</span>
              {done && <span className="sr-only">({words.stepDone})</span>}
            </Step>
            {step < steps.length - 1 && (
              <span className={cn("h-px min-w-2 flex-1", done ? "bg-accent" : "bg-line-strong")} />
            )}
          </li>
        );
      })}
    </ol>
  );
}
