import { Dialog as Base } from "@base-ui/react/dialog";
import { type LucideIcon, X } from "lucide-react";
import { type FocusEvent, type ReactNode, type SyntheticEvent, use, useRef, useState } from "react";
import { Button } from "./Button.tsx";
import { cn } from "./cn.ts";
import { Form } from "./Form.tsx";
import { firstField } from "./formState.ts";
import { IconTile } from "./IconTile.tsx";
import { OpenQuestionContext } from "./openQuestion.ts";
import { Scroller } from "./Scroller.tsx";
import type { Tone } from "./tone.ts";
import { useWords } from "./words.ts";

export type DialogProps = {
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
  /** Makes body and footer a `Form`. The dialog can't be closed while its promise is pending. */
  onSubmit?: () => unknown;
  /** See `Form`. */
  step?: number | string;
  /** Keeps the dialog from being closed. */
  busy?: boolean;
  /** A click beside the dialog closes it, even if it is a form, and Escape doesn't. */
  closeByPointerOnly?: boolean;
  /** For a form so short that a click on the background may close it, as it closes other dialogs. */
  closeOnBackdrop?: boolean;
  /**
   * Once something was typed, Escape or a click beside the dialog asks before it closes the dialog.
   * True by default for a form without `closeOnBackdrop`.
   */
  confirmEscape?: boolean;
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

const TYPED = "[data-confirms][data-typed]";
const CHANGED_FORM = "form[data-changed]";

/** True while a dialog or a form on the page holds something that would be lost if the page changed. */
export function hasUnsavedInput(): boolean {
  return document.querySelector(`${TYPED}, ${CHANGED_FORM}`) !== null;
}

const contentOf = (field: Element) => ("value" in field ? field.value : field.innerHTML);

export const BACKDROP = "fixed inset-0 animate-fade-in bg-black/45 backdrop-blur-[2px]";

function Modal({ drawer, ...props }: DialogProps & { drawer?: boolean }) {
  const { open = true, onClose, onSubmit, icon, size = drawer ? "sm" : "md" } = props;
  const { confirmEscape = Boolean(onSubmit) && !props.closeOnBackdrop } = props;
  const words = useWords();
  const popup = useRef<HTMLDivElement>(null);
  const submitting = useRef(false);
  const openings = useRef(new Map<Element, unknown>());
  const typedFields = useRef(new Set<Element>());
  const [asksToClose, setAsksToClose] = useState(false);
  const question = use(OpenQuestionContext);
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
    submitting.current = true;
    const wasTyped = popup.current?.hasAttribute("data-typed") === true;
    markTyped(false);
    return result
      .then((isSaved: unknown) => {
        markTyped(wasTyped && isSaved !== true);
        if (isSaved === true) {
          openings.current.clear();
          typedFields.current.clear();
        }
        return isSaved;
      })
      .finally(() => (submitting.current = false));
  }

  const isTyped = () => popup.current?.matches(TYPED) === true;

  function markTyped(value: boolean) {
    popup.current?.toggleAttribute("data-typed", value);
  }

  function noteOpening({ target }: FocusEvent<HTMLElement>) {
    if (!openings.current.has(target)) openings.current.set(target, contentOf(target));
  }

  /** Only this dialog's own fields: React events also arrive from the dialogs that it opened. */
  function noteTyping({ currentTarget, target, nativeEvent }: SyntheticEvent<HTMLElement>) {
    const field = (target as Element).closest("[contenteditable=true]") ?? (target as Element);
    const isSearch = field.matches("[type=search], [role=combobox]");
    // A rich text editor handles a paste itself, so no input event follows. A checkbox fires a plain event.
    const isText =
      field.matches("[contenteditable]") || (nativeEvent instanceof InputEvent && !isSearch);
    if (!isText || !currentTarget.contains(field)) return;
    // The steps of a wizard can share a field's element, so nothing is taken back there.
    const isTakenBack =
      props.step === undefined && openings.current.get(field) === contentOf(field);
    if (isTakenBack) typedFields.current.delete(field);
    else typedFields.current.add(field);
    markTyped(typedFields.current.size > 0);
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
      // A stray click beside a form must not throw away what was typed.
      disablePointerDismissal={
        Boolean(onSubmit) && !props.closeByPointerOnly && !props.closeOnBackdrop
      }
      onOpenChange={(next, { reason }) => {
        if (reason === "escape-key" && question?.current) return question.current();
        if (props.closeByPointerOnly && reason === "escape-key") return;
        if (next || props.busy || submitting.current) return;
        const isStray = reason === "escape-key" || reason === "outside-press";
        // A form inside a dialog has its own Save button, so even the Close button may be a mistake.
        const hasChangedForm = popup.current?.querySelector(CHANGED_FORM) != null;
        if (hasChangedForm || (isTyped() && isStray)) setAsksToClose(true);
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
            data-confirms={confirmEscape || undefined}
            initialFocus={() =>
              (onSubmit && popup.current && firstField(popup.current)) ?? popup.current
            }
            onClick={(event) => event.stopPropagation()}
            onFocus={noteOpening}
            onInput={noteTyping}
            onPaste={noteTyping}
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
            {onSubmit ? (
              <Form onSubmit={submit} step={props.step} className="min-h-0 flex-1 gap-0">
                {content}
              </Form>
            ) : (
              content
            )}
            {onClose && (
              <Base.Close
                disabled={props.busy}
                render={<Button variant="ghost" size="sm" aria-label={words.close} />}
                className="absolute top-3.5 right-3.5 w-7 px-0"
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

/** A footer button that closes its dialog the way Escape does. Says "Cancel" by default. */
export function DialogCancel({ children, disabled }: { children?: ReactNode; disabled?: boolean }) {
  const words = useWords();
  return (
    <Base.Close disabled={disabled} render={<Button />}>
      {children ?? words.cancel}
    </Base.Close>
  );
}
