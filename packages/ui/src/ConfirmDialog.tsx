import { TriangleAlert } from "lucide-react";
import {
  createContext,
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useRef,
  useState,
} from "react";
import { Button } from "./Button.tsx";
import { Dialog, DialogCancel } from "./Dialog.tsx";
import { OpenQuestionContext } from "./openQuestion.ts";
import { useSingleRun } from "./useSingleRun.ts";

type Question = {
  title: string;
  /** Name the thing, and say what can't be undone. */
  message?: ReactNode;
  /** The verb: "Delete note", not "OK". */
  confirmLabel: string;
  cancelLabel?: string;
  danger?: boolean;
};

type Props = Question & {
  open?: boolean;
  /** While its promise is pending the dialog is busy and can't be closed. */
  onConfirm: () => unknown;
  onClose: () => void;
  confirmDisabled?: boolean;
  /** Extra content, such as a reason field. */
  children?: ReactNode;
};

export function ConfirmDialog({ message, danger, onConfirm, ...props }: Props) {
  const [busy, run] = useSingleRun();
  return (
    <Dialog
      open={props.open}
      onClose={props.onClose}
      title={props.title}
      description={message}
      size="sm"
      busy={busy}
      {...(danger && { icon: TriangleAlert, tone: "danger" })}
      footer={
        <>
          <DialogCancel>{props.cancelLabel}</DialogCancel>
          <Button
            variant={danger ? "danger" : "primary"}
            busy={busy}
            disabled={props.confirmDisabled}
            onClick={() => run(onConfirm)}
          >
            {props.confirmLabel}
          </Button>
        </>
      }
    >
      {props.children}
    </Dialog>
  );
}

type OpenQuestion = Question & { answer: (confirmed: boolean) => void };
const ShowContext = createContext<((question: OpenQuestion | null) => void) | null>(null);

export function ConfirmHost({ children }: { children: ReactNode }) {
  const [question, setQuestion] = useState<OpenQuestion | null>(null);
  const decline = useRef<(() => void) | null>(null);
  const show = useCallback((next: OpenQuestion | null) => {
    decline.current = next && (() => next.answer(false));
    setQuestion(next);
  }, []);
  return (
    <ShowContext value={show}>
      <OpenQuestionContext value={decline}>{children}</OpenQuestionContext>
      {question && (
        <ConfirmDialog
          {...question}
          onConfirm={() => question.answer(true)}
          onClose={() => question.answer(false)}
        />
      )}
    </ShowContext>
  );
}

/** `if (await confirm({ ... }))`. The question is withdrawn when the asking component unmounts. */
export function useConfirm() {
  const show = use(ShowContext);
  const withdraw = useRef<(() => void) | null>(null);
  useEffect(() => () => withdraw.current?.(), []);
  if (!show) throw new Error("useConfirm must be used within a UiProvider");

  return (question: Question) =>
    new Promise<boolean>((resolve) => {
      const answer = (confirmed: boolean) => {
        withdraw.current = null;
        show(null);
        resolve(confirmed);
      };
      withdraw.current?.();
      withdraw.current = () => answer(false);
      show({ ...question, answer });
    });
}
