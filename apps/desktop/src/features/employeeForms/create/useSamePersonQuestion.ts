import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { useRef } from "react";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

/** The question is only a help, so nobody waits long for it. */
const LONGEST_WAIT_MS = 5_000;

interface Answer {
  /** Like the import's: refuses a colleague who adds the same person at this moment. */
  others?: number;
}

/**
 * Asks before a second record is made of somebody who has the same name and birthday, and no NI number that tells them
 * apart. Null if the user goes back.
 */
export function useSamePersonQuestion(companyId: string) {
  const t = useT(texts);
  const confirm = useConfirm();
  /**
   * Finish may be refused for another reason, and then this isn't asked again. The first number stays: if only the answer was
   * lost, the record is one of the others by now, and the server refuses a third.
   */
  const answered = useRef(new Map<string, Answer>());

  return async (payload: NewEmployeeFields): Promise<Answer | null> => {
    const signal = AbortSignal.timeout(LONGEST_WAIT_MS);
    const preview = await employeesAPI
      .previewImport({ companyId, rows: [{ key: 0, payload }] }, { signal })
      .catch(() => null);
    const { here, others } = preview?.data.results[0] ?? {};
    if (!here) return { others };
    const message = t("samePerson.question", {
      name: here.name,
      payrollId: here.payrollId || NO_VALUE,
    });
    const known = answered.current.get(message);
    if (known) return known;
    const isOther = await confirm({
      title: t("samePerson.title"),
      message,
      confirmLabel: t("samePerson.add"),
      cancelLabel: t("samePerson.back"),
    });
    if (!isOther) return null;
    answered.current.set(message, { others });
    return { others };
  };
}
