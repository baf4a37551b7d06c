import type { PhoneSwitches } from "@quorvex/contracts/phoneAccess";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Switch } from "@quorvex/ui/Switch";
import { toast } from "@quorvex/ui/toast.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { usePresence } from "../../../shared/presence/presence.ts";
import { useUser } from "../../../shared/session/useSession.ts";
import { OwnerOnlyNote } from "../../companySettings/SettingCard.tsx";
import { texts } from "../texts.ts";
import { answeredFields, usePendingChanges } from "../usePendingChanges.ts";
import { ContactsCard } from "./ContactsCard.tsx";

const SWITCHES = ["employeeApp", "payslipPublish", "employerApp", "chat"] as const;

function patchOf(key: keyof PhoneSwitches, isOn: boolean): Partial<PhoneSwitches> {
  return key === "payslipPublish" ? { payslipPublish: isOn ? "auto" : "manual" } : { [key]: isOn };
}

export function CompanyAppAccessCard({ companyId }: { companyId: string }) {
  const t = useT(texts);
  const userType = useUser()?.type;
  const isOwner = userType !== "team";
  // An employer's account has no chat, so nobody could read what a phone writes there.
  const { canSeeTeam } = usePresence();
  const hasChat = isOwner ? userType !== "employer" : canSeeTeam;
  const view = useLoad(async () => (await mobileAccessAPI.getCompany(companyId)).data, [companyId]);
  const pending = usePendingChanges<Partial<PhoneSwitches>>();

  function setSetting(patch: Partial<PhoneSwitches>): void {
    pending
      .during(patch, async () => {
        const { settings } = (await mobileAccessAPI.putSettings(companyId, patch)).data;
        view.setData((access) => ({
          ...access,
          settings: { ...access.settings, ...answeredFields(patch, settings) },
        }));
      })
      .catch((error: unknown) => toast.error(serverErrorText(error, t, t("common.saveError"))));
  }

  return (
    <DataView
      data={view.data}
      error={serverErrorText(view.error, t, t("mobileAccess.loadError"))}
      onRetry={view.reload}
    >
      {(access) => {
        const settings = pending.over(access.settings);
        const { employeesLinked: linked, invited } = access.counts;
        return (
          <div className="grid items-start gap-5 @3xl:grid-cols-2">
            <Card
              title={t("mobileAccess.title")}
              description={t("mobileAccess.counts", { linked, invited })}
            >
              {SWITCHES.filter((key) => key !== "chat" || hasChat).map((key) => (
                <Switch
                  key={key}
                  label={t(`mobileAccess.settings.${key}`)}
                  hint={t(`mobileAccess.hints.${key}`)}
                  checked={settings[key] === true || settings[key] === "auto"}
                  disabled={!isOwner}
                  onChange={(isOn) => pending.isPending(key) || setSetting(patchOf(key, isOn))}
                />
              ))}
              {!isOwner && <OwnerOnlyNote>{t("mobileAccess.ownerOnly")}</OwnerOnlyNote>}
            </Card>
            <ContactsCard
              companyId={companyId}
              access={access}
              isOwner={isOwner}
              onChanged={view.reload}
            />
          </div>
        );
      }}
    </DataView>
  );
}
