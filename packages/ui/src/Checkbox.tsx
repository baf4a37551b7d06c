import { Check, Minus } from "lucide-react";
import { ToggleField, type ToggleProps } from "./ToggleField.tsx";

export function Checkbox(props: ToggleProps & { indeterminate?: boolean }) {
  const { checked, indeterminate = false } = props;
  const Mark = indeterminate ? Minus : Check;
  return (
    <ToggleField {...props}>
      {(control) => (
        <>
          <input
            {...control}
            ref={(input) => {
              if (input) input.indeterminate = indeterminate;
            }}
            type="checkbox"
            checked={checked}
            disabled={props.disabled}
            onChange={(event) => void props.onChange(event.target.checked)}
            className="size-4 cursor-pointer appearance-none rounded-sm border border-control bg-surface checked:border-accent checked:bg-accent indeterminate:border-accent indeterminate:bg-accent disabled:cursor-not-allowed disabled:opacity-45 aria-invalid:border-danger"
          />
          {(checked || indeterminate) && (
            <Mark className="pointer-events-none absolute left-0.5 size-3 stroke-3 text-white" />
          )}
        </>
      )}
    </ToggleField>
  );
}
