import { Dialog as Base } from "@base-ui/react/dialog";
import { type LucideIcon, X } from "lucide-react";
import { createContext, type ReactNode, use, useRef, useState } from "react";
import { Button } from "./Button.tsx";
import { cn } from "./cn.ts";
import { Form } from "./Form.tsx";
import { firstField } from "./formState.ts";
import { IconTile } from "./IconTile.tsx";
import { OpenQuestionContext } from "./openQuestion.ts";
import { Scroller } from "./Scroller.tsx";
import type { Tone } from "./tone.ts";
import { useWords } from "./words.ts";

type FormProps = {
  /** Makes body and footer a `Form`. The dialog can't be closed while its promise is pending. */
  onSubmit: () => unknown;
  /**
   * True while closing the dialog would lose something that was typed or chosen: Escape and a click beside it
   * then ask first. They never do for a form of one short field, which is filled in again in a moment.
   */
  isChanged: boolean | "never";
  /** See `Form`. */
  step?: number | string | undefined;
};

export type DialogProps = (FormProps | { [Name in keyof FormProps]?: never }) & {
  /** True by default: render the dialog only while it is open, and its state starts fresh. */
  open?: boolean;
  /** Without it the user can't close the dialog. */
  onClose?: () => void;
  title: string;
  description?: ReactNode;
  icon?: LucideIcon;
  tone?: Tone;
  size?: "sm" | "md" | "lg" | "xl" | "full";
  /** Buttons, the main one last. */
  footer?: ReactNode;
  /** For a plain form, in place of `footer`: a Cancel button, and a submit button with this text. */
  submitLabel?: string;
  /** Stays under the title while the body scrolls: a `Stepper`, a search box. */
  toolbar?: ReactNode;
  /** Keeps the dialog from being closed. */
  busy?: boolean;
  /** Escape doesn't close the dialog. */
  closeByPointerOnly?: boolean;
  /** No padding around the body: for a table or a list. */
  flush?: boolean;
  /** Stacks above every other dialog. */
  topmost?: boolean;
  children?: ReactNode;
};

const WIDTHS = {
  sm: "max-w-md",
  md: "max-w-xl",
  lg: "max-w-3xl",
  xl: "max-w-5xl",
  full: "h-full max-w-360",
};

// A date or number that can't be read is reported as empty, so the form may not know that it was typed.
const UNSAVED = "[data-changed=true], [data-changed=false] [data-unreadable]";
/** Work inside the dialog's form that says itself that it isn't saved, such as a `Draft`. */
const OWN_WORK = "form [data-changed=true]";

/** True while a dialog or a form inside `scope`, by default the page, holds something that isn't saved. */
export function hasUnsavedInput(scope: ParentNode = document): boolean {
  return scope.querySelector(UNSAVED) !== null;
}

/** True while the dialog around can't be closed. */
const LockedContext = createContext(false);

export const BACKDROP = "fixed inset-0 animate-fade-in bg-black/45 backdrop-blur-[2px]";

function Modal({ drawer, ...props }: DialogProps & { drawer?: boolean }) {
  const { open = true, onClose, onSubmit, icon, size = drawer ? "sm" : "md" } = props;
  const words = useWords();
  const popup = useRef<HTMLDivElement>(null);
  const [isSending, setSending] = useState(false);
  const [asksToClose, setAsksToClose] = useState(false);
  const question = use(OpenQuestionContext);
  const isLocked = props.busy === true || isSending;
  const layer = props.topmost ? "z-10100" : "z-1000";
  const footer = props.submitLabel ? (
    <>
      <DialogCancel />
      <Button type="submit" variant="primary">
        {props.submitLabel}
      </Button>
    </>
  ) : (
    props.footer
  );

  function submit() {
    const result = onSubmit?.();
    if (!(result instanceof Promise)) return result;
    setSending(true);
    return result.finally(() => setSending(false));
  }

  const content = (
    <>
      {props.toolbar && <div className="border-b px-5 py-3">{props.toolbar}</div>}
      {props.children && (
        <Scroller className="min-h-0 flex-1">
          <div className={cn("flex min-h-full flex-col", !props.flush && "gap-4 p-5")}>
            {props.children}
          </div>
        </Scroller>
      )}
      {footer && (
        <div
          className={cn(
            "flex flex-wrap items-center justify-end gap-2 bg-sunken px-5 py-3",
            props.children ? "border-t" : null,
          )}
        >
          {footer}
        </div>
      )}
    </>
  );

  return (
    <Base.Root
      open={open}
      onOpenChange={(next, { reason }) => {
        if (reason === "escape-key" && question?.current) return question.current();
        if (props.closeByPointerOnly && reason === "escape-key") return;
        if (next || isLocked) return;
        const isStray = reason === "escape-key" || reason === "outside-press";
        const isUnsaved = popup.current !== null && hasUnsavedInput(popup.current);
        // What has a Save button of its own is easily forgotten, so even the Close button may be a mistake.
        const hasOwnWork = !onSubmit || popup.current?.querySelector(OWN_WORK);
        if (isUnsaved && (isStray || hasOwnWork)) setAsksToClose(true);
        else onClose?.();
      }}
    >
      <Base.Portal>
        <Base.Backdrop forceRender className={cn(BACKDROP, layer)} />
        <Base.Viewport
          className={cn(
            "fixed inset-x-0 top-[var(--title-bar,0px)] bottom-0 flex",
            drawer ? "justify-end p-2" : "items-center justify-center p-4",
            layer,
          )}
        >
          <Base.Popup
            ref={popup}
            // The toasts move out of the way.
            data-dialog
            initialFocus={() =>
              (onSubmit && popup.current && firstField(popup.current)) ?? popup.current
            }
            onClick={(event) => event.stopPropagation()}
            className={cn(
              "relative flex max-h-full w-full flex-col overflow-hidden rounded-xl border bg-surface text-ink shadow-dialog outline-none",
              drawer ? "animate-slide-in" : "animate-rise-in",
              WIDTHS[size],
            )}
          >
            <div className={cn("flex items-start gap-3 border-b px-5 py-4", onClose && "pr-12")}>
              {icon && <IconTile icon={icon} tone={props.tone} />}
              <div className="min-w-0 self-center">
                <Base.Title className="text-lg font-semibold">{props.title}</Base.Title>
                {props.description && (
                  <Base.Description render={<div />} className="mt-0.5 text-sm text-muted">
                    {props.description}
                  </Base.Description>
                )}
              </div>
            </div>
            <LockedContext value={isLocked || !onClose}>
              {onSubmit ? (
                <Form
                  onSubmit={submit}
                  step={props.step}
                  // What is being sent isn't lost when the page changes after it.
                  isChanged={isSending ? undefined : props.isChanged}
                  className="min-h-0 flex-1 gap-0"
                >
                  {content}
                </Form>
              ) : (
                content
              )}
            </LockedContext>
            {onClose && (
              <Base.Close
                disabled={isLocked}
                render={<Button variant="ghost" size="sm" aria-label={words.close} />}
                // On the line of the title, which the icon alone moves down.
                className={cn(
                  "absolute right-3.5 w-7 px-0",
                  icon && !props.description ? "top-5" : "top-3.5",
                )}
              >
                <X />
              </Base.Close>
            )}
            {asksToClose && (
              <Modal
                size="sm"
                title={words.unsaved.title}
                description={words.unsaved.text}
                onClose={() => setAsksToClose(false)}
                footer={
                  <>
                    <DialogCancel>{words.unsaved.stay}</DialogCancel>
                    <Button variant="danger" onClick={onClose}>
                      {words.unsaved.leave}
                    </Button>
                  </>
                }
              />
            )}
          </Base.Popup>
        </Base.Viewport>
      </Base.Portal>
    </Base.Root>
  );
}

export function Dialog(props: DialogProps) {
  return <Modal {...props} />;
}

/** A dialog along the right edge. */
export function Drawer(props: DialogProps) {
  return <Modal {...props} drawer />;
}

/** A footer button that closes its dialog, and can't while the dialog is busy. Says "Cancel" by default. */
export function DialogCancel({ children }: { children?: ReactNode }) {
  const words = useWords();
  return (
    <Base.Close disabled={use(LockedContext)} render={<Button />}>
      {children ?? words.cancel}
    </Base.Close>
  );
}
