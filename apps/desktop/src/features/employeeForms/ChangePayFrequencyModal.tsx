/*
 * Moves one employee to another pay frequency, with the server's plan as the basis for the
 * decision. Picking a target loads a plan, and the plan says whether the move is allowed and which
 * warnings must be ticked first. Submitting sends the plan's own target and rev back together with
 * those warning codes. A refusal can bring a newer plan, which then replaces the one on screen.
 * Ticks belong to the plan they were given for, so a new target or a replaced plan clears them.
 */
import type { EmployeeView, PayFrequencyChanged } from "@quorvex/contracts/api/employees";
import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FailedState } from "@quorvex/ui/EmptyState";
import { FormError } from "@quorvex/ui/Form";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { TextInput } from "@quorvex/ui/TextInput";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { fullName } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { frequencyOptions } from "./form/options.ts";
import { type Acknowledged, PlanDetails } from "./payFrequency/PlanDetails.tsx";
import { refusalEffect } from "./payFrequency/refusalEffect.ts";
import { texts } from "./texts.ts";

const MAX_REASON = 500;

type Props = {
  employee: Pick<EmployeeView, "_id" | "firstName" | "lastName" | "payrollType">;
  initialTarget?: PayFrequency;
  /**
   * Runs after the server has accepted the change and before `onClose`, so the caller can take
   * over the new employee data while the dialog is still mounted.
   */
  onChanged: (employee: PayFrequencyChanged["employee"], answer: PayFrequencyChanged) => void;
  onClose: () => void;
};

export function ChangePayFrequencyModal({ employee, initialTarget, onChanged, onClose }: Props) {
  const t = useT(texts);
  const [target, setTarget] = useState(initialTarget);
  // Keyed by warning code. A code that is absent counts as not ticked.
  const [acknowledged, setAcknowledged] = useState<Acknowledged>({});
  const [reason, setReason] = useState("");
  const [error, setError] = useState("");
  // The ticks are reduced to one boolean, so a box that is ticked and then cleared gives the same
  // value as at the start and does not count as a change.
  const isChanged = useIsChanged([target, Object.values(acknowledged).includes(true), reason]);
  // Without a target the loader resolves to null and makes no request. The target is a dependency,
  // so picking another one loads its plan.
  const load = useLoad(
    async () => (target ? (await employeesAPI.planPayFrequency(employee._id, target)).plan : null),
    [employee._id, target],
  );
  const plan = load.data;
  // Codes of the warnings that block the change until ticked. With warnings A (mustAck) and B
  // (not), this is [A], and B stays purely informative.
  const required = plan?.warnings.filter(({ mustAck }) => mustAck).map(({ code }) => code) ?? [];
  // With no required codes `every` is true, so `allowed` alone decides. With [A], the button stays
  // disabled until acknowledged[A] is true.
  const canApply = plan?.allowed === true && required.every((code) => acknowledged[code]);

  // Takes the plan as an argument and reads `to` from it rather than from `target`, so the request
  // names the frequency that the shown plan was made for.
  const apply = useAction(
    async ({ to, rev: expectedRev }: PayFrequencyPlan) => {
      setError("");
      const change = { to, expectedRev, acknowledged: required, reason };
      const answer = await employeesAPI.changePayFrequency(employee._id, change);
      onChanged(answer.employee, answer);
      onClose();
    },
    {
      onError(refusal) {
        const { error: text, plan: refreshed } = refusalEffect(refusal, t);
        setError(text);
        // Undefined means that the refusal brought no new plan: the shown plan and its ticks stay,
        // and just the error text changes.
        if (refreshed === undefined) return;
        load.setData(() => refreshed);
        setAcknowledged({});
      },
    },
  );

  // The reason is kept on purpose of the flow: it does not depend on the target, whereas ticks and
  // error do.
  function pick(frequency: PayFrequency) {
    setTarget(frequency);
    setAcknowledged({});
    setError("");
  }

  // Stays falsy for an employee without a frequency, and the description then drops it together
  // with the separator.
  const current = employee.payrollType && t(`frequency.${employee.payrollType}`);
  return (
    <Dialog
      title={t("payFrequency.title")}
      description={[fullName(employee), current].filter(Boolean).join(" · ")}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => plan && canApply && apply.attempt(plan)}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={!canApply}>
            {t("payFrequency.apply")}
          </Button>
        </>
      }
    >
      <FormError>{error}</FormError>
      <CustomSelect
        label={t("payFrequency.target")}
        hint={t("payFrequency.intro")}
        options={frequencyOptions(t).filter(({ value }) => value !== employee.payrollType)}
        value={target}
        disabled={apply.pending}
        onChange={pick}
      />
      {target && load.status === "loading" && <SkeletonRows rows={3} />}
      {load.status === "failed" && (
        <FailedState
          compact
          message={serverErrorText(load.error, t, t("payFrequency.loadFailed"))}
          onRetry={load.reload}
        />
      )}
      {plan && (
        <PlanDetails plan={plan} acknowledged={acknowledged} onAcknowledge={setAcknowledged} />
      )}
      {plan?.allowed && (
        <TextInput
          label={t("payFrequency.reason")}
          hint={t("common.deleteReasonPlaceholder")}
          maxLength={MAX_REASON}
          value={reason}
          onChange={setReason}
        />
      )}
    </Dialog>
  );
}
