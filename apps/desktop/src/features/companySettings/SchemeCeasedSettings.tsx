/*
 * Records that a company's PAYE scheme has ceased, or withdraws that record. The outer component
 * loads the company and turns its record into form values, and SchemeCeasedForm keeps two
 * versions: the values being edited and the last ones stored. Saving and withdrawing both ask for
 * confirmation, then share one write action that dispatches to the store and takes the server's
 * answer as the new state. Unlike the settings built on useSetting, this form doesn't check for
 * ownership.
 */
import type { CeaseReason } from "@quorvex/contracts/finalSubmission";
import { ukToday } from "@quorvex/rules/calendar/days";
import { CEASE_REASONS, ceasedDayOf, FIRST_SUPPORTED_DAY } from "@quorvex/rules/rti/schemeCeased";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { hasChanges } from "@quorvex/ui/changedValues.ts";
import { useConfirm } from "@quorvex/ui/ConfirmDialog";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DataView } from "@quorvex/ui/DataView";
import { DateInput } from "@quorvex/ui/DateInput";
import { Form, FormActions, FormGrid } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { useState } from "react";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { resetSchemeCeased, updateSchemeCeased } from "../../shared/state/slices/global.ts";
import { texts } from "./texts.ts";

const KEY = "companySettingsModal.schemeCeased";
const ERROR_TOAST_MS = 7000;

interface Ceased {
  /** "" while the scheme is running. */
  date: string;
  /**
   * "none" is the select's option for no reason. It becomes null when the record is written, and
   * ceasedOf turns null back into "none".
   */
  reason: CeaseReason | "none";
}

/**
 * A company without a record gets the reason "none", and a date that ceasedDayOf can't supply
 * becomes "", the sign of a running scheme.
 */
function ceasedOf(record?: { status: boolean; date: unknown; reason: CeaseReason | null }): Ceased {
  return { date: ceasedDayOf(record) ?? "", reason: record?.reason ?? "none" };
}

/** Loads the company itself: a save doesn't reach the store's copy. */
export function SchemeCeasedSettings({ companyId }: { companyId: string }) {
  const t = useT(texts);
  // The company id is the dependency, so another company triggers a new load. The load isn't
  // repeated after a save; the form goes on with the answer to its own write.
  const company = useLoad(async () => (await companiesAPI.getById(companyId)).data, [companyId]);
  return (
    <Card title={t(`${KEY}.title`)} description={t(`${KEY}.description`)}>
      <DataView
        data={company.data}
        error={serverErrorText(company.error, t)}
        onRetry={company.reload}
      >
        {({ companyName = "", schemeCeased }) => (
          <SchemeCeasedForm
            companyId={companyId}
            name={companyName}
            initial={ceasedOf(schemeCeased)}
          />
        )}
      </DataView>
    </Card>
  );
}

type FormProps = { companyId: string; name: string; initial: Ceased };

function SchemeCeasedForm({ companyId: id, name, initial }: FormProps) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const confirm = useConfirm();
  // What the server last confirmed. The badge, the withdraw button and the comparison for changes
  // go by this and not by the edited date, so typing a date doesn't make the scheme look ceased.
  const [saved, setSaved] = useState(initial);
  const ceasedOn = saved.date;
  // An empty date gives the error text and a filled one gives false, which means no error. The
  // reason needs no check because "none" is a valid choice.
  const form = useForm(initial, ({ date }) => ({ date: !date && t(`${KEY}.form.dateRequired`) }));
  // A record means "store this" and null means "withdraw". Having one action for both gives them
  // the same success and failure handling.
  const write = useAction(
    async (wanted: Ceased | null) => {
      // unwrap turns a rejected dispatch into a thrown error. Without it a refusal would look like
      // a result, and the lines below would run as if the write had succeeded.
      const { schemeCeased } = await (wanted
        ? dispatch(
            updateSchemeCeased({
              id,
              data: {
                status: true,
                date: wanted.date,
                reason: wanted.reason === "none" ? null : wanted.reason,
              },
            }),
          ).unwrap()
        : dispatch(resetSchemeCeased(id)).unwrap());
      // The form and the saved copy must take the same values, or the form would count as changed
      // right after a save. After a failure this point isn't reached, so the user's input stays
      // for another try.
      const stored = ceasedOf(schemeCeased);
      form.reset(stored);
      setSaved(stored);
      toast.success(t(`${KEY}.form.success`));
    },
    {
      // The text comes from the server's error if there is one, with the failure's own fallback
      // next and the general message last.
      onError: (failure) =>
        toast.error(serverErrorText(failure, t, failure.fallback ?? t(`${KEY}.form.error`)), {
          durationMs: ERROR_TOAST_MS,
        }),
    },
  );

  async function save(wanted: Ceased) {
    const message = t(`${KEY}.confirm.saveText`, { name, date: formatDate(wanted.date) });
    const question = {
      title: t(`${KEY}.confirm.saveTitle`),
      message,
      confirmLabel: t(`${KEY}.form.save`),
      danger: true,
    };
    // Declining the question ends here: nothing is sent and the form keeps its values.
    if (await confirm(question)) await write.attempt(wanted);
  }

  // Withdrawing ignores what is in the form. It needs no valid date, so its button calls this
  // directly instead of submitting, and its question isn't marked as dangerous.
  async function recover() {
    const message = t(`${KEY}.confirm.recoverText`, { name });
    const question = {
      title: t(`${KEY}.confirm.recoverTitle`),
      message,
      confirmLabel: t(`${KEY}.form.recover`),
    };
    if (await confirm(question)) await write.attempt(null);
  }

  // "none" comes first, so a user can go back to giving no reason. The literal type keeps it
  // within the union that Ceased allows.
  const reasons = [
    { value: "none" as const, label: t(`${KEY}.form.noReason`) },
    ...CEASE_REASONS.map((value) => ({ value, label: t(`ceaseReasons.${value}`) })),
  ];
  return (
    <Form onSubmit={form.submit(save)} isChanged={hasChanges(form.values, saved)}>
      <Badge dot tone={ceasedOn ? "warning" : "success"}>
        {ceasedOn ? t(`${KEY}.ceasedOn`, { date: formatDate(ceasedOn) }) : t(`${KEY}.running`)}
      </Badge>
      <FormGrid>
        <DateInput
          label={t(`${KEY}.form.date`)}
          required
          min={FIRST_SUPPORTED_DAY}
          max={ukToday()}
          {...form.field("date")}
        />
        <CustomSelect label={t(`${KEY}.form.reason`)} options={reasons} {...form.field("reason")} />
      </FormGrid>
      <p className="text-sm text-muted">{t(`${KEY}.lockNote`)}</p>
      <FormActions>
        {ceasedOn && <Button onClick={recover}>{t(`${KEY}.form.recover`)}</Button>}
        <Button type="submit" variant="primary">
          {t(`${KEY}.form.save`)}
        </Button>
      </FormActions>
    </Form>
  );
}
