/*
 * Edits one company's payroll ID numbering and shows the IDs it would give next. The choice held
 * by useSetting joins the numbering settings with an optional next number, and NumberingFields and
 * the number input each replace their own half of it. Without a draft, the IDs come from the
 * loaded view; with one, DraftPreview asks the server what the unsaved settings would give.
 * NextIds displays both. Going back to the default is a request of its own and doesn't pass
 * through save.
 */
import type { NumberingView } from "@quorvex/contracts/api/payrollIds";
import type { NumberingPreview, NumberingSettings } from "@quorvex/contracts/payrollIds";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { NumberInput } from "@quorvex/ui/NumberInput";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { NumberingFields } from "./NumberingFields.tsx";
import { SettingCard, SettingForm } from "./SettingCard.tsx";
import { texts } from "./texts.ts";
import { useSetting } from "./useSetting.ts";

interface Choice {
  settings: NumberingSettings;
  /**
   * Null means that no number was typed. The save then passes undefined, so the request names no
   * next number.
   */
  nextNumber: number | null;
}

/**
 * The view's effective settings fill the form, but the next number starts empty whatever the
 * server holds. After a save it is empty again, so the same number isn't sent a second time with a
 * later change.
 */
const choiceOf = (view: NumberingView): Choice => ({ settings: view.effective, nextNumber: null });

export function PayrollNumberingSettings({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const setting = useSetting<NumberingView, Choice>({
    subject: companyId,
    load: () => companiesAPI.getPayrollIdSettings(companyId),
    save: ({ settings, nextNumber }) =>
      companiesAPI.savePayrollIdSettings(companyId, settings, nextNumber ?? undefined),
    choiceOf,
    // Applies the user's changes since loading to the newly stored settings. The next number has
    // no stored counterpart to compare with, so it is carried over as typed.
    mergeChoice: ({ settings, nextNumber }, loaded, stored) => ({
      settings: { ...stored.effective, ...changedValues(settings, loaded.effective) },
      nextNumber,
    }),
    messages: {
      loadFailed: t("numbering.loadFailed"),
      saveFailed: t("numbering.saveFailed"),
      saved: t("numbering.saved"),
    },
  });
  const from = setting.view.data?.from;
  // Offered when the view says the company has settings of its own. replaceWith receives the reset
  // request as a function, and the button is disabled while a save runs so that the two can't be
  // started side by side.
  const reset = (
    <Button
      disabled={setting.saving}
      onClick={() => setting.replaceWith(() => companiesAPI.resetPayrollIdSettings(companyId))}
    >
      {t("numbering.reset")}
    </Button>
  );

  return (
    <SettingCard
      title={t("numbering.title")}
      description={t("numbering.description")}
      badge={from && <Badge>{t(`numbering.from.${from}`)}</Badge>}
      setting={setting}
    >
      {(view) => {
        // Each input below spreads this choice and replaces one half, so editing the settings
        // keeps a typed next number and the other way round. The save button also works without a
        // change, which lets a company take over the settings it now gets from elsewhere as its
        // own.
        const choice = setting.choiceIn(view);
        const disabled = !view.canEdit || setting.saving;
        return (
          <SettingForm
            canEdit={view.canEdit}
            ownerOnly={t("numbering.ownerOnly")}
            error={setting.saveError}
            otherAction={view.own && reset}
            isChanged={hasChanges(choice, choiceOf(view))}
            savesUnchanged
            onSave={() => setting.save(choice)}
          >
            <NumberingFields
              value={choice.settings}
              prefixFromName={view.preview.prefixFromName}
              disabled={disabled}
              onChange={(settings) => setting.choose({ ...choice, settings })}
            />
            {view.canEdit && (
              <NumberInput
                label={t("numbering.nextNumber")}
                hint={t("numbering.nextNumberHint")}
                className="max-w-68"
                decimals={0}
                value={choice.nextNumber}
                disabled={disabled}
                onChange={(nextNumber) => setting.choose({ ...choice, nextNumber })}
              />
            )}
            {setting.draft ? (
              <DraftPreview companyId={companyId} settings={choice.settings} />
            ) : (
              <NextIds preview={view.preview} />
            )}
          </SettingForm>
        );
      }}
    </SettingCard>
  );
}

/** What unsaved settings would give. A custom format has no preview before it has a prefix. */
function DraftPreview({ companyId, settings }: { companyId: string; settings: NumberingSettings }) {
  const t = useT(texts);
  // The request and the enabled check both use the settled value rather than the latest one.
  // Mixing the two could send a custom format whose prefix is still blank.
  const settled = useSettled(settings);
  // A prefix of spaces counts as blank for the custom format. The other formats are previewed
  // without a typed prefix.
  const enabled = settled.format !== "custom" || settled.prefix.trim() !== "";
  const { data, error } = useLoad(
    () => companiesAPI.previewPayrollIds(companyId, { settings: settled }),
    [companyId],
    { view: settled, enabled },
  );
  // Until there is an answer the preview is undefined and NextIds shows NO_VALUE. The next number
  // isn't part of the request, so typing one doesn't alter these IDs.
  return <NextIds preview={data?.data.preview} problem={serverErrorText(error, t)} />;
}

function NextIds({ preview, problem }: { preview?: NumberingPreview; problem?: string }) {
  const t = useT(texts);
  // One warning shows at a time, in this order: a failed request, an ambiguous format, IDs that
  // are too long. An empty or missing problem falls through to the preview's own flags.
  const warning =
    problem ||
    (preview?.ambiguous && t("numbering.ambiguous")) ||
    (preview?.tooLong && t("numbering.tooLong"));
  // The IDs are joined with commas, as in "AB-008, AB-009, AB-010". An empty list gives "", which
  // || turns into NO_VALUE as it does a missing preview.
  return (
    <output className="flex flex-col gap-1 rounded-lg bg-sunken px-4 py-3 text-sm">
      <span className="text-muted">{t("numbering.next")}</span>
      <span className="text-lg font-semibold tabular-nums">
        {preview?.next.join(", ") || NO_VALUE}
      </span>
      {preview?.highestUsed && (
        <span className="text-muted">
          {t("numbering.highestUsed", { id: preview.highestUsed })}
        </span>
      )}
      {warning && <span className="text-warning">{warning}</span>}
    </output>
  );
}
