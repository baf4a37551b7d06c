import { router } from "expo-router";
import { useSyncExternalStore } from "react";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { ErrorState } from "../../components/ErrorState";
import { Header } from "../../components/Header";
import { ListSurface } from "../../components/ListSurface";
import { Screen } from "../../components/Screen";
import { Spinner } from "../../components/Spinner";
import { useMe } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { resolveLink } from "../../lib/activeLink";
import { errorText } from "../../lib/errorText";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { switchTo } from "../../session/nav";
import { onActiveChange, peekLinkId } from "../../session/role";
import { CompanyList } from "./CompanyList";
import { NoCompanyState } from "./NoLinkState";

function Companies() {
  const t = useT();
  const { data: me, error, refetch } = useMe();
  const active = resolveLink(me, "either", useSyncExternalStore(onActiveChange, peekLinkId));
  if (error) return <ErrorState message={errorText(error, t)} onRetry={() => void refetch()} />;
  if (!me) return <Spinner />;
  if (me.companies.length === 0) return <NoCompanyState />;
  return (
    <>
      <AppText color="text2">{t("profile.companiesIntro")}</AppText>
      <CompanyList
        companies={me.companies}
        activeLinkId={active?.linkId ?? null}
        onPick={switchTo}
      />
      <Button
        variant="soft"
        icon="plus"
        label={t("profile.addCompany")}
        onPress={() => router.push(PATHS.inviteCode)}
      />
    </>
  );
}

export function CompaniesScreen() {
  const t = useT();
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat tall title={t("profile.companiesTitle")} onBack={goBack} />}
      >
        <Companies />
      </ListSurface>
    </Screen>
  );
}
