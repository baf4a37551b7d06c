/*
 * Renders an on/off button inside a ToggleField and passes the opposite of the checked prop to
 * onChange. The thumb follows that prop, so it moves when the owner updates it, not on the click
 * itself.
 */
import { LoaderCircle } from "lucide-react";
import { ToggleField, type ToggleProps } from "./ToggleField.tsx";
import { useSingleRun } from "./useSingleRun.ts";

/** Return a promise from `onChange` to keep the switch busy until it settles. */
export function Switch(props: ToggleProps) {
  // While busy the button is marked aria-disabled instead of disabled, because a disabled button
  // can't hold keyboard focus.
  const [busy, run] = useSingleRun();
  return (
    <ToggleField {...props}>
      {(control) => (
        <button
          {...control}
          type="button"
          role="switch"
          aria-checked={props.checked}
          aria-busy={busy || undefined}
          aria-disabled={busy || undefined}
          disabled={props.disabled}
          onClick={() => run(() => props.onChange(!props.checked))}
          className="group flex h-5 w-9 rounded-full bg-control p-0.5 transition-colors disabled:cursor-not-allowed disabled:opacity-45 aria-checked:bg-accent"
        >
          <span className="grid size-4 place-items-center rounded-full bg-white shadow-card transition-transform group-aria-checked:translate-x-4">
            {busy && <LoaderCircle className="size-3 animate-spin text-accent" />}
          </span>
        </button>
      )}
    </ToggleField>
  );
}
