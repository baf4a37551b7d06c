import type { Contact, ContactList } from "@quorvex/contracts/api/mobile/employerViews";
import { router } from "expo-router";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { Footnote } from "../../components/Footnote";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Screen } from "../../components/Screen";
import { useEmployer } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { initials } from "../../lib/initials";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { FrozenNote, useContacts } from "./contacts";
import { InvitedPeople } from "./InvitedPeople";

function statusOf({ status }: Contact) {
  if (status === "active") return ["green", "employer.statusActive"] as const;
  if (status === "suspended") return ["red", "employer.statusSuspended"] as const;
  return ["neutral", "employer.statusPending"] as const;
}

function ContactRow({ contact, mayChange }: { contact: Contact; mayChange: boolean }) {
  const t = useT();
  const { linkId, email, role } = contact;
  const [tone, status] = statusOf(contact);
  const isEditable = mayChange && role === "viewer";
  const edit = (): void => router.push(`${PATHS.viewerAccess}?mode=edit&contactId=${linkId}`);
  return (
    <ListItem
      wrapTitle
      testID={`team.row.${linkId}`}
      leadingText={initials(email) || "?"}
      title={email}
      subtitle={t(`employer.${role}`)}
      right={<Badge tone={tone} label={t(status)} />}
      chevron={isEditable}
      onPress={isEditable ? edit : undefined}
    />
  );
}

function Team({ linkId, list }: { linkId: string; list: ContactList }) {
  const { items, invited = [], frozen } = list;
  const t = useT();
  const mayChange = useEmployer().role === "owner" && !frozen;
  return (
    <>
      {frozen && <FrozenNote />}
      {items.length + invited.length === 0 && (
        <EmptyState
          icon="users"
          title={t("employer.noTeamTitle")}
          text={t("employer.noTeamBody")}
        />
      )}
      {items.map((contact) => (
        <ContactRow key={contact.linkId} contact={contact} mayChange={mayChange} />
      ))}
      <InvitedPeople linkId={linkId} invited={invited} mayChange={mayChange} />
      {mayChange && (
        <Button
          testID="team.invite"
          icon="plus"
          label={t("employer.vaInviteTitle")}
          onPress={() => router.push(`${PATHS.viewerAccess}?mode=invite`)}
        />
      )}
      <Footnote>{t("employer.teamFootnote")}</Footnote>
    </>
  );
}

export function TeamScreen() {
  const t = useT();
  const active = useEmployer();
  const query = useContacts(active.linkId);
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat tall title={t("employer.companyTeam")} onBack={goBack} />}
        query={query}
      >
        <LinkGate state={active}>
          <Loaded query={query} message={t("employer.loadError")}>
            {(list) => <Team linkId={active.linkId ?? ""} list={list} />}
          </Loaded>
        </LinkGate>
      </ListSurface>
    </Screen>
  );
}
