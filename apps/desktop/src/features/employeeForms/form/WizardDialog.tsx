/*
 * Shows a form of several steps in a dialog, with a stepper and buttons to go back, on or finish.
 * The caller owns the current step, and the component only asks for another one through `onStep`.
 * Moves between steps and finishing all pass through a submit of the form: a plain submit goes
 * forward, and other moves first leave their action in `intent` for `submit` to pick up.
 */
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FOCUS_FIRST } from "@quorvex/ui/formState.ts";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { Stepper } from "@quorvex/ui/Stepper";
import { BriefcaseBusiness } from "lucide-react";
import { type ReactNode, useRef } from "react";
import { BackButton } from "../../../shared/components/BackButton.tsx";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { Step } from "./fieldSteps.ts";

const STEP_LABELS = {
  role: "createEmployeeModal.steps.role",
  info: "createEmployeeModal.steps.information",
  accounting: "createEmployeeModal.steps.accounting",
  starter: "starterInfo.stepTitle",
  terms: "createEmployeeModal.steps.terms",
} as const;

type Props = {
  title: string;
  description?: string;
  /** Stands above every step. */
  notice?: ReactNode;
  steps: Step[];
  step: Step;
  loading: boolean;
  /** See `Dialog`. */
  isChanged: boolean;
  /** Every step can be opened at once, and Finish is on each of them. */
  anyOrder?: boolean;
  onStep: (step: Step) => void;
  /** Shows the problems of the current step; true if there are none. */
  checkStep: () => boolean;
  /**
   * Called without `checkStep`, and with `anyOrder` also from steps before the last, so the caller
   * has to check whatever must be right before saving.
   */
  onFinish: () => unknown;
  onClose: () => void;
  children: ReactNode;
};

/** A new step opens at its top, or at the field that the user came to fix. */
function scrollToStart(step: HTMLElement | null) {
  // React calls this with the new element when a step appears and with null when it goes, hence
  // the optional chaining. The function stands outside the component so that its identity is
  // stable; an inline one would run after each render and scroll while the user types.
  const marked = step?.querySelector(`.${FOCUS_FIRST}`);
  if (marked) marked.scrollIntoView({ block: "center" });
  else step?.parentElement?.parentElement?.scrollIntoView({ block: "start" });
}

export function WizardDialog({ steps, step, loading, anyOrder, onStep, ...props }: Props) {
  const t = useT(texts);
  const body = useRef<HTMLDivElement>(null);
  // A ref and not state, because `submit` reads it within the same event, before a render could
  // happen.
  const intent = useRef<(() => unknown) | null>(null);
  const index = steps.indexOf(step);
  // At either end the index falls outside the array and gives undefined, which hides Back on the
  // first step and turns Next into Finish on the last.
  const [previous, following] = [steps[index - 1], steps[index + 1]];

  /** Leaves the step through the form, so that an unreadable date or amount isn't silently emptied. */
  function submitAs(action: () => unknown) {
    intent.current = action;
    // `requestSubmit` runs the browser's validation, and an invalid field stops the submit event.
    // The action is therefore cleared straight afterwards; otherwise a later press of Next would
    // still carry out the abandoned move.
    body.current?.closest("form")?.requestSubmit();
    intent.current = null;
  }

  function submit() {
    // A stored action skips `checkStep`, so going back from a half-filled step is possible. Only
    // the plain way forward needs the step to be free of problems.
    if (intent.current) return intent.current();
    if (!following) return props.onFinish();
    return props.checkStep() && onStep(following);
  }

  return (
    <Dialog
      size="lg"
      title={props.title}
      description={props.description}
      step={loading ? "loading" : step}
      onClose={props.onClose}
      isChanged={props.isChanged}
      onSubmit={submit}
      toolbar={
        <Stepper
          label={t("createEmployeeModal.stepsLabel")}
          steps={steps.map((key) => t(STEP_LABELS[key]))}
          current={index}
          leadIcon={steps[0] === "role" ? BriefcaseBusiness : undefined}
          anyOrder={anyOrder}
          onSelect={(chosen) => submitAs(() => onStep(steps[chosen] ?? step))}
        />
      }
      footer={
        <>
          {previous && (
            <BackButton
              variant="ghost"
              className="mr-auto"
              onClick={() => submitAs(() => onStep(previous))}
            />
          )}
          <DialogCancel />
          <Button
            type="submit"
            variant={anyOrder && following ? "secondary" : "primary"}
            disabled={loading}
          >
            {following ? t("common.next") : t("createEmployeeModal.finish")}
          </Button>
          {anyOrder && following && (
            <Button variant="primary" disabled={loading} onClick={() => submitAs(props.onFinish)}>
              {t("createEmployeeModal.finish")}
            </Button>
          )}
        </>
      }
    >
      <div ref={body} className="flex min-h-96 flex-col gap-4">
        {props.notice}
        {loading ? (
          <SkeletonRows rows={6} />
        ) : (
          <div key={step} ref={scrollToStart} className="flex flex-col gap-4">
            {props.children}
          </div>
        )}
      </div>
    </Dialog>
  );
}
