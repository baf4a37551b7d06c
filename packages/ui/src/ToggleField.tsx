import { type ReactNode, useId } from "react";
import { cn } from "./cn.ts";
import { type ControlProps, FieldError, type FieldProps } from "./Field.tsx";
import { Tooltip } from "./Tooltip.tsx";

export type ToggleProps = Omit<FieldProps, "required"> & {
  checked: boolean;
  onChange: (checked: boolean) => unknown;
  disabled?: boolean;
};

type Props = ToggleProps & { children: (control: ControlProps) => ReactNode };

/** The label, hint and error beside a checkbox or a switch. */
export function ToggleField({ label, hideLabel, hint, error, help, ...props }: Props) {
  const id = useId();
  return (
    <div className={cn("relative flex items-start gap-2.5", props.className)}>
      <span className="relative flex h-5 shrink-0 items-center">
        {props.children({
          id,
          "aria-labelledby": `${id}-label`,
          "aria-describedby": hint || error ? `${id}-notes` : undefined,
          "aria-invalid": error ? true : undefined,
        })}
      </span>
      <div className={hideLabel ? "sr-only" : "min-w-0"}>
        <label
          id={`${id}-label`}
          htmlFor={id}
          className={props.disabled ? "text-subtle" : "cursor-pointer"}
        >
          {label}
        </label>
        {help && (
          <span className="ml-1.5">
            <Tooltip content={help} />
          </span>
        )}
        <div id={`${id}-notes`} className="space-y-1 text-xs text-muted not-empty:mt-0.5">
          {hint && <div>{hint}</div>}
          {error && <FieldError>{error}</FieldError>}
        </div>
      </div>
    </div>
  );
}
