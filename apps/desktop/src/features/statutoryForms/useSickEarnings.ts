/** The average earnings of the absences in the form: the stored ones, or those that a save would store. */
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { type AbsenceDraft, absenceProblem, sickRecordOf } from "./sickForm.ts";

interface Props {
  employeeId: string;
  absences: readonly AbsenceDraft[];
  /** The form has a change, and a save works all earnings out again. */
  isChanged: boolean;
}

export function useSickEarnings({ employeeId, absences, isChanged }: Props) {
  // Linked absences share their earnings, so each can change those of the others.
  const subject = JSON.stringify(
    absences.map(({ start, end, open, manual, manualAwe }) => [
      start,
      open || end,
      manual && manualAwe !== null,
    ]),
  );
  const settled = useSettled(subject);
  const isComplete = !absences.some(absenceProblem);
  const isNeeded = isComplete && (isChanged || absences.some(({ awe }) => awe === null));
  const earnings = useLoad(
    async () => {
      const statutorySickPay = { absences: sickRecordOf([], absences).absences };
      const { data } = await employeesAPI.previewStatutorySickPay(employeeId, { statutorySickPay });
      return data.statutorySickPay?.absences ?? [];
    },
    [employeeId, settled],
    { enabled: isNeeded && settled === subject },
  );
  const aweOf = ({ start }: AbsenceDraft) =>
    earnings.data?.find((absence) => absence.start === start)?.awe ?? null;
  return {
    error: earnings.error,
    absences: isNeeded ? absences.map((one) => ({ ...one, awe: aweOf(one) })) : absences,
  };
}
