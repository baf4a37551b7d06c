import { Button } from "@quorvex/ui/Button";
import { Dialog } from "@quorvex/ui/Dialog";
import { type ReactNode, useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import type { EmployeeForm } from "../form/employeeForm.ts";
import { texts } from "../texts.ts";

export type CodeAndBasis = Pick<EmployeeForm, "taxCode" | "basisNonCumulative">;

const codeText = ({ taxCode, basisNonCumulative }: CodeAndBasis) =>
  basisNonCumulative ? `${taxCode} W1/M1` : taxCode;

type Answer = (code: CodeAndBasis | null) => void;

/**
 * Asks which code holds, the P45's or the record's: only the office knows whether HMRC has sent one since. `askWhich` resolves
 * to null if the question is closed without an answer.
 */
export function useP45Question(): {
  askWhich: (p45: CodeAndBasis, record: CodeAndBasis) => Promise<CodeAndBasis | null>;
  question: ReactNode;
} {
  const t = useT(texts);
  const [open, setOpen] = useState<{ codes: CodeAndBasis[]; answer: Answer } | null>(null);
  const [p45, record] = open?.codes ?? [];

  function askWhich(...codes: CodeAndBasis[]) {
    return new Promise<CodeAndBasis | null>((resolve) => {
      const answer: Answer = (code) => {
        setOpen(null);
        resolve(code);
      };
      setOpen({ codes, answer });
    });
  }

  if (!open || !p45 || !record) return { askWhich, question: null };
  const names = { p45: codeText(p45), record: codeText(record) };
  const question = (
    <Dialog
      size="sm"
      title={t("fields.taxCode")}
      description={t("editEmployeeModal.p45Code.question", names)}
      onClose={() => open.answer(null)}
      footer={
        <>
          <Button onClick={() => open.answer(p45)}>{names.p45}</Button>
          <Button onClick={() => open.answer(record)}>
            {t("editEmployeeModal.p45Code.keep", names)}
          </Button>
        </>
      }
    />
  );
  return { askWhich, question };
}
