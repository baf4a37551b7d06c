/*
 * Lets the account owner choose how tax relief is given on pension contributions: net pay or
 * relief at source. The loaded view supplies the method and the right to edit, useSetting holds
 * the choice, and a save sends the method alone. A company may have no method yet, in which case a
 * warning stands above the two cards.
 */
import type { PensionSchemeView, SchemeReliefMethod } from "@quorvex/contracts/api/companies";
import { Banner } from "@quorvex/ui/Banner";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { SettingCard, SettingForm } from "./SettingCard.tsx";
import { texts } from "./texts.ts";
import { useSetting } from "./useSetting.ts";

/**
 * Pairs the value sent to the server with the stem of its text keys: "net_pay" is labelled by
 * pensionScheme.netPay and described by pensionScheme.netPayHelp.
 */
const METHODS = [
  ["net_pay", "netPay"],
  ["relief_at_source", "reliefAtSource"],
] as const;

export function PensionSchemeSettings({ companyId }: { companyId: string }) {
  const t = useT(texts);
  // The third type argument lets the choice be null while no method is set, though save accepts a
  // real method only. That keeps "not set" out of the request.
  const setting = useSetting<PensionSchemeView, SchemeReliefMethod, null>({
    subject: companyId,
    load: () => companiesAPI.getPensionScheme(companyId),
    save: (method) => companiesAPI.savePensionScheme(companyId, method),
    choiceOf: (view) => view.reliefMethod,
    messages: {
      loadFailed: t("pensionScheme.loadFailed"),
      saveFailed: t("pensionScheme.saveFailed"),
      saved: t("pensionScheme.saved"),
    },
    toastsFailure: true,
  });
  const options = METHODS.map(([value, key]) => ({
    value,
    label: t(`pensionScheme.${key}`),
    description: t(`pensionScheme.${key}Help`),
  }));

  return (
    <SettingCard
      title={t("pensionScheme.title")}
      description={t("pensionScheme.description")}
      setting={setting}
    >
      {(view) => {
        // Without a stored method and without a pick, both sides of the isChanged comparison are
        // null, so the save button stays disabled. The check of method in onSave also narrows its
        // type for save. The warning depends on the stored method, so picking a card doesn't
        // remove it; saving does.
        const method = setting.choiceIn(view);
        return (
          <SettingForm
            canEdit={view.canEdit}
            ownerOnly={t("pensionScheme.ownerOnly")}
            error={setting.saveError}
            isChanged={method !== view.reliefMethod}
            saveLabel={t("pensionScheme.save")}
            onSave={() => method && setting.save(method)}
          >
            {!view.reliefMethod && <Banner tone="warning">{t("pensionScheme.notSet")}</Banner>}
            <div data-name="pensionRelief">
              <RadioGroup
                label={t("pensionScheme.method")}
                hideLabel
                layout="cards"
                options={options}
                value={method}
                onChange={setting.choose}
                disabled={!view.canEdit || setting.saving}
              />
            </div>
          </SettingForm>
        );
      }}
    </SettingCard>
  );
}
