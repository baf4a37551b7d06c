/*
 * Shows and saves the account-wide numbering settings. The owner gets a form, built from
 * NumberingFields without a company prefix, and a team member gets a card with a note. The server
 * answers with built-in settings and the account's own defaults, which settingsIn lays over each
 * other to give the form one complete set of values.
 */
import type { NumberingDefaults } from "@quorvex/contracts/api/payrollIds";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import { Badge } from "@quorvex/ui/Badge";
import { changedValues, hasChanges } from "@quorvex/ui/changedValues.ts";
import { Card } from "@quorvex/ui/Card";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { NumberingFields } from "./NumberingFields.tsx";
import { OwnerOnlyNote, SettingCard, SettingForm } from "./SettingCard.tsx";
import { texts } from "./texts.ts";
import { useSetting } from "./useSetting.ts";

/** The account's numbering for new companies. The server doesn't let a team member read it. */
export function PayrollNumberingDefaults({ isOwner }: { isOwner: boolean }) {
  const t = useT(texts);
  // The load sits in OwnerDefaults, so for a team member, who may not read the defaults, no
  // request is made.
  if (isOwner) return <OwnerDefaults />;
  return (
    <Card title={t("numbering.defaults.title")} description={t("numbering.defaults.description")}>
      <OwnerOnlyNote>{t("numbering.ownerOnly")}</OwnerOnlyNote>
    </Card>
  );
}

/**
 * The account's values win over the built-in ones. Defaults of null add nothing when spread, which
 * leaves the built-in settings as they are.
 */
const settingsIn = ({ builtin, defaults }: NumberingDefaults): NumberingSettings => ({
  ...builtin,
  ...defaults,
});

function OwnerDefaults() {
  const t = useT(texts);
  // The defaults belong to no company, so a fixed word takes the place of the company id as the
  // subject.
  const setting = useSetting<NumberingDefaults, NumberingSettings>({
    subject: "account",
    load: () => companiesAPI.getPayrollIdDefaults(),
    // The prefix is left out of what is sent. The separator goes along with "initials" alone: if
    // "-" was picked and the format then changed to "detected", "" is sent, though the form's
    // value still holds "-".
    save: ({ auto, format, letters, digits, separator }) =>
      companiesAPI.savePayrollIdDefaults({
        auto,
        format,
        letters,
        digits,
        separator: format === "initials" ? separator : "",
      }),
    choiceOf: settingsIn,
    // Starts from what is stored now and lays the user's changes, measured against the settings
    // first loaded, on top. Fields the user left alone thus follow the stored values.
    mergeChoice: (settings, loaded, stored) => ({
      ...settingsIn(stored),
      ...changedValues(settings, settingsIn(loaded)),
    }),
    messages: {
      loadFailed: t("numbering.loadFailed"),
      saveFailed: t("numbering.saveFailed"),
      saved: t("numbering.defaults.saved"),
    },
  });
  // Compares with null exactly, because data is undefined until the load is done and the badge
  // must not show before that.
  const isBuiltin = setting.view.data?.defaults === null;

  return (
    <SettingCard
      title={t("numbering.defaults.title")}
      description={t("numbering.defaults.description")}
      badge={isBuiltin && <Badge>{t("numbering.from.builtin")}</Badge>}
      setting={setting}
    >
      {(view) => (
        <SettingForm
          canEdit
          ownerOnly=""
          error={setting.saveError}
          isChanged={hasChanges(setting.choiceIn(view), settingsIn(view))}
          savesUnchanged
          onSave={() => setting.save(setting.choiceIn(view))}
        >
          <NumberingFields
            value={setting.choiceIn(view)}
            disabled={setting.saving}
            onChange={setting.choose}
          />
        </SettingForm>
      )}
    </SettingCard>
  );
}
