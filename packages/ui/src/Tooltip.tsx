import { Popover } from "@base-ui/react/popover";
import { Info } from "lucide-react";
import { type ReactNode, type SyntheticEvent, useState } from "react";
import { cn } from "./cn.ts";
import { POPUP } from "./styles.ts";
import { useWords } from "./words.ts";

type Props = {
  content: ReactNode;
  /** "text" is a roomier paragraph, kept inside the dialog that holds it and placed once per opening. */
  variant?: "plain" | "text";
  label?: string;
  /** The trigger's content; an information icon by default. */
  children?: ReactNode;
  /** Finds the field that the help explains, from the trigger. What is typed on the help goes into that field. */
  fieldOf?: (trigger: HTMLElement) => HTMLElement | null | undefined;
};

const keepFromParents = (event: SyntheticEvent) => event.stopPropagation();

/** Tab reaches the help before its field, so what is typed, pasted or deleted there is meant for the field. */
function typeInto(field: HTMLElement | null | undefined, event: KeyboardEvent): void {
  const { key, altKey, ctrlKey, metaKey } = event;
  const isShortcut = altKey || ((ctrlKey || metaKey) && key !== "v");
  const isEdit = key === "Backspace" || key === "Delete" || (key.length === 1 && key !== " ");
  if (!field || !isEdit || isShortcut) return;
  field.focus();
  if (field instanceof HTMLInputElement) field.select();
  // A select finds an option by its first letter, but only has its options once it was focused.
  else setTimeout(() => field.dispatchEvent(new KeyboardEvent("keydown", event)));
}

/** A help bubble that opens on a click. Clicks on it never reach the row or form around it. */
export function Tooltip({ content, variant = "plain", label, children, fieldOf }: Props) {
  const words = useWords();
  const [trigger, setTrigger] = useState<HTMLElement | null>(null);
  const isText = variant === "text";
  const dialog = isText ? trigger?.closest("[role=dialog]") : null;

  return (
    <Popover.Root>
      <Popover.Trigger
        ref={setTrigger}
        aria-label={label ?? words.help}
        onClick={keepFromParents}
        onKeyDown={(event) => typeInto(fieldOf?.(event.currentTarget), event.nativeEvent)}
        className="-m-1 inline-flex size-6 shrink-0 items-center justify-center rounded-full align-middle text-subtle hover:text-ink data-popup-open:text-accent-ink"
      >
        {children ?? <Info className="size-3.5" />}
      </Popover.Trigger>
      <Popover.Portal>
        <Popover.Positioner
          align="start"
          alignOffset={-8}
          sideOffset={isText ? 8 : 5}
          collisionBoundary={dialog ?? undefined}
          collisionAvoidance={{ side: "flip", align: "flip", fallbackAxisSide: "none" }}
          disableAnchorTracking={isText}
          className="z-999999"
        >
          <Popover.Popup
            aria-label={label ?? words.help}
            onClick={keepFromParents}
            className={cn(POPUP, "w-64 text-xs", isText ? "p-4 leading-5" : "p-3 leading-4.5")}
          >
            <Popover.Arrow className="size-2.5 rotate-45 bg-raised data-[side=bottom]:-top-[5px] data-[side=bottom]:border-t data-[side=bottom]:border-l data-[side=top]:-bottom-[5px] data-[side=top]:border-r data-[side=top]:border-b" />
            {content}
          </Popover.Popup>
        </Popover.Positioner>
      </Popover.Portal>
    </Popover.Root>
  );
}
