import { type ComponentProps, type ReactNode, useEffect, useRef, useState } from "react";
import { Banner } from "./Banner.tsx";
import { cn } from "./cn.ts";
import {
  DraftsContext,
  firstField,
  focusFirstError,
  focusUnreadable,
  FormBusyContext,
} from "./formState.ts";
import { useSingleRun } from "./useSingleRun.ts";

type FormProps = Omit<ComponentProps<"form">, "onSubmit" | "ref"> & {
  /**
   * Return a promise to keep the submit button busy until it settles. The form's drafts are taken after it, unless it
   * gives false.
   */
  onSubmit: () => unknown;
  /** In a wizard: when it changes, the focus moves to the first field of the new step. */
  step?: number | string;
  /** True while the form holds something unsaved: the dialog or page around it then asks before it closes. */
  isChanged?: boolean | "never" | undefined;
};

/**
 * Submits once at a time, then moves the focus to the first error that is shown. Text that can't be used
 * stops the submit, so it is never sent as an empty value.
 */
export function Form({ onSubmit, step, isChanged, className, children, ...rest }: FormProps) {
  const form = useRef<HTMLFormElement>(null);
  const [busy, run] = useSingleRun();
  const [attempts, setAttempts] = useState(0);
  const [drafts] = useState(() => new Set<{ current: () => unknown }>());

  const focusedStep = useRef(step);

  useEffect(() => {
    if (focusedStep.current !== step && form.current) firstField(form.current)?.focus();
    focusedStep.current = step;
  }, [step]);

  useEffect(() => {
    if (attempts > 0 && !busy && form.current) focusFirstError(form.current);
  }, [attempts, busy]);

  async function takeDrafts(saving: Promise<unknown>) {
    const untaken = [...drafts];
    if ((await saving) === false) return;
    for (const take of untaken) take.current();
  }

  function submit() {
    const result = onSubmit();
    return result instanceof Promise ? takeDrafts(result) : result;
  }

  return (
    <form
      ref={form}
      noValidate
      data-changed={isChanged}
      className={cn("flex flex-col gap-4", className)}
      onSubmit={(event) => {
        event.preventDefault();
        // React events cross portals: a dialog's form must not submit the form that opened it.
        event.stopPropagation();
        if (!focusUnreadable(event.currentTarget)) run(submit);
        setAttempts((count) => count + 1);
      }}
      {...rest}
    >
      <FormBusyContext value={busy}>
        <DraftsContext value={drafts}>{children}</DraftsContext>
      </FormBusyContext>
    </form>
  );
}

/** A refusal that belongs to no single field. Renders nothing without a message. */
export function FormError({ children }: { children?: ReactNode }) {
  if (!children) return null;
  return (
    <div data-form-error tabIndex={-1} className="col-span-full outline-none">
      <Banner tone="danger">{children}</Banner>
    </div>
  );
}

const GRID_COLUMNS = {
  2: "@md:grid-cols-2",
  3: "@md:grid-cols-2 @xl:grid-cols-3",
  4: "@md:grid-cols-2 @2xl:grid-cols-4",
};

/** Fields in columns; fewer columns when the container is narrow. */
export function FormGrid({ columns = 2, children }: { columns?: 2 | 3 | 4; children: ReactNode }) {
  return (
    <div className="@container">
      <div className={cn("grid grid-cols-1 items-start gap-4", GRID_COLUMNS[columns])}>
        {children}
      </div>
    </div>
  );
}

type SectionProps = { title: string; description?: ReactNode; children: ReactNode };

export function FormSection({ title, description, children }: SectionProps) {
  return (
    <section className="flex flex-col gap-4 [section+&]:mt-2 [section+&]:border-t [section+&]:pt-5">
      <div>
        <h3 className="font-semibold">{title}</h3>
        {description && <p className="mt-0.5 text-sm text-muted">{description}</p>}
      </div>
      {children}
    </section>
  );
}

/** The row of buttons under a form, the main one last. */
export function FormActions({ children }: { children: ReactNode }) {
  return <div className="flex flex-wrap items-center justify-end gap-2 pt-1">{children}</div>;
}
