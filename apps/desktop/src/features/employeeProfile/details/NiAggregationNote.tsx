import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Form } from "@quorvex/ui/Form";
import { Textarea } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { SectionProps } from "../profile.ts";

const SHORTEST_REASON = 10;
const LONGEST_REASON = 500;

function NinoElsewhere({ companies }: { companies: string[] | null }) {
  const t = useT(texts);
  return (
    <Banner tone="info" title={t("niAggregationNote.elsewhereTitle")}>
      {companies
        ? t("niAggregationNote.elsewhereAt", { companies: companies.join(", ") })
        : t("niAggregationNote.elsewhere")}
    </Banner>
  );
}

export function NiAggregationNote({ employee, patch }: SectionProps) {
  const t = useT(texts);
  /** Undefined while the form is closed. */
  const [reason, setReason] = useState<string>();
  // Also for leavers: their last payment can still count at the other company.
  const { niAggregationOff: off, niAggregationCanEdit: canEdit, niLinkedActive } = employee;

  const save = useAction(
    async (notPracticable: boolean, why: string) => {
      const { data } = await employeesAPI.setNiAggregationOff(employee._id, notPracticable, why);
      // The note stays when the judgement is taken back, even if the profile was loaded without a link.
      patch({ ...data, niLinkedActive: true });
      setReason(undefined);
      toast.success(t("niAggregationNote.saved"));
    },
    { fallback: t("niAggregationNote.saveFailed") },
  );

  if (off) {
    const addAgain = (
      <Button size="sm" onClick={() => save.attempt(false, "")}>
        {t("niAggregationNote.onButton")}
      </Button>
    );
    return (
      <Banner tone="info" title={t("niAggregationNote.offTitle")} actions={canEdit && addAgain}>
        {t("niAggregationNote.offState", { reason: off.reason ?? "" })}
      </Banner>
    );
  }
  if (!niLinkedActive) {
    const { niElsewhere } = employee;
    return niElsewhere && <NinoElsewhere companies={niElsewhere.companies} />;
  }

  const openForm = (
    <Button size="sm" onClick={() => setReason("")}>
      {t("niAggregationNote.offButton")}
    </Button>
  );
  return (
    <Banner
      tone="info"
      title={t("createPayrollModal.p51.badge")}
      actions={canEdit && reason === undefined && openForm}
    >
      <p>{t("createPayrollModal.p51.badgeWhy")}</p>
      {reason !== undefined && (
        <Form
          isChanged={reason.trim() !== ""}
          onSubmit={() => save.attempt(true, reason.trim())}
          className="mt-3 gap-3"
        >
          <Textarea
            label={t("common.deleteReasonLabel")}
            hint={t("niAggregationNote.offExplain")}
            placeholder={t("niAggregationNote.reasonPlaceholder")}
            rows={2}
            maxLength={LONGEST_REASON}
            value={reason}
            onChange={setReason}
          />
          <div className="flex justify-end gap-2">
            <Button size="sm" onClick={() => setReason(undefined)}>
              {t("niAggregationNote.cancel")}
            </Button>
            <Button
              type="submit"
              size="sm"
              variant="primary"
              disabled={reason.trim().length < SHORTEST_REASON}
            >
              {t("niAggregationNote.offSave")}
            </Button>
          </div>
        </Form>
      )}
    </Banner>
  );
}
