import type { CompanyEntry, MeView } from "@quorvex/contracts/api/mobile/me";
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { router } from "expo-router";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { WaitingState } from "../../components/WaitingState";
import { useT } from "../../i18n/language";
import { isWaiting } from "../../lib/activeLink";
import { PATHS } from "../../lib/paths";
import { switchTo } from "../../session/nav";

export function NoCompanyState() {
  const t = useT();
  return (
    <EmptyState
      icon="building"
      title={t("profile.noCompanyTitle")}
      text={t("profile.noCompanyBody")}
    >
      <Button label={t("profile.enterCode")} onPress={() => router.push(PATHS.inviteCode)} />
    </EmptyState>
  );
}

/** A link in the other role than the home's. */
export const otherSide = (companies: readonly CompanyEntry[], home: LinkKind) =>
  companies.flatMap(({ roles }) => roles).find(({ kind }) => kind !== home);

/** For the home of a role in which the account has no link. */
export function NoLinkState({ home, me }: { home: LinkKind; me: MeView }) {
  const t = useT();
  const { companies, links } = me;
  if (companies.length === 0) return <NoCompanyState />;
  const other = otherSide(companies, home);
  const isEmployee = home === "employee";
  const ways = (
    <>
      {other && (
        <Button
          label={t(isEmployee ? "profile.myCompanies" : "profile.myPay")}
          onPress={() => switchTo(other.kind, other.linkId)}
        />
      )}
      <Button
        variant="soft"
        label={t("profile.companiesTitle")}
        onPress={() => router.push(PATHS.companies)}
      />
    </>
  );
  if (isEmployee ? links.every(isWaiting) : links.some(isWaiting))
    return <WaitingState>{ways}</WaitingState>;
  return (
    <EmptyState
      icon="building"
      title={t(isEmployee ? "profile.noEmployeeLink" : "profile.noEmployerLink")}
      text={t("profile.noLinkBody")}
    >
      {ways}
    </EmptyState>
  );
}
