import { CircleAlert } from "lucide-react";
import { type ReactNode, useId } from "react";
import { cn } from "./cn.ts";
import { Tooltip } from "./Tooltip.tsx";

/** What every input takes. */
export type FieldProps = {
  label: string;
  /** Keeps the label for screen readers only: in a table cell or a toolbar. */
  hideLabel?: boolean;
  hint?: ReactNode;
  error?: string | false | null;
  /** The content of a help bubble beside the label. */
  help?: ReactNode;
  required?: boolean;
  /** Goes on the wrapper: width, grid span. */
  className?: string;
};

export type ControlProps = {
  id: string;
  "aria-labelledby": string;
  "aria-describedby"?: string;
  "aria-invalid"?: true;
  "aria-required"?: true;
};

/** Separates a control's field props from its own. */
export function splitFieldProps<Props extends FieldProps>(props: Props) {
  const { label, hideLabel, hint, error, help, required, className, ...own } = props;
  const field: FieldProps = { label, hideLabel, hint, error, help, required, className };
  return [field, own] as const;
}

/** Label, hint and error around a control. Spread the function's argument on the control. */
export function Field(props: FieldProps & { children: (control: ControlProps) => ReactNode }) {
  const { label, hideLabel, hint, error, help, required } = props;
  const id = useId();
  const describedBy = [error && `${id}-error`, hint && `${id}-hint`].filter(Boolean).join(" ");

  return (
    <div className={cn("relative flex min-w-0 flex-col gap-1.5", props.className)}>
      <div className={hideLabel ? "sr-only" : "flex items-center gap-1.5"}>
        <label
          id={`${id}-label`}
          htmlFor={id}
          className={cn("text-sm font-medium", required && "required-mark")}
        >
          {label}
        </label>
        {help && !hideLabel && (
          <Tooltip content={help} fieldOf={() => document.getElementById(id)} />
        )}
      </div>
      {props.children({
        id,
        "aria-labelledby": `${id}-label`,
        "aria-describedby": describedBy || undefined,
        "aria-invalid": error ? true : undefined,
        "aria-required": required || undefined,
      })}
      {error && <FieldError id={`${id}-error`}>{error}</FieldError>}
      {hint && (
        <div id={`${id}-hint`} className="text-xs text-muted">
          {hint}
        </div>
      )}
    </div>
  );
}

export function FieldError({ id, children }: { id?: string; children: ReactNode }) {
  return (
    <p id={id} className="flex gap-1 text-left text-xs font-medium whitespace-normal text-danger">
      <CircleAlert className="mt-px size-3.5" />
      {children}
    </p>
  );
}
