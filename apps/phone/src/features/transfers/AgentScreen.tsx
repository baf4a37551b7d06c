import type { AgentCard, DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { router } from "expo-router";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { getAgent } from "../../api/transfers";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { Footnote } from "../../components/Footnote";
import { Header } from "../../components/Header";
import { LinkGate } from "../../components/LinkGate";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Note } from "../../components/Note";
import { ReloadFailed } from "../../components/ReloadFailed";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { TextLink } from "../../components/TextLink";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { initials } from "../../lib/initials";
import { goBack } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { peekKept } from "../../session/keptWork";
import { useContacts } from "../team/contacts";
import { moveKey, StartForm } from "./StartForm";
import { TransferCode } from "./TransferCode";
import { ArchiveRow, TransferBadge } from "./TransferParts";
import { isOpen } from "./transferState";
import { useTransfers } from "./useTransferWrite";

const openTransfer = (id: string): void => router.push(`${PATHS.transfers}/${id}`);

function Agent({ agent: { officeName, since } }: { agent: AgentCard }) {
  const t = useT();
  return (
    <>
      <SectionLabel topGap={false}>{t("transfers.yourAgent")}</SectionLabel>
      <ListItem
        leadingText={initials(officeName) || "?"}
        title={officeName || t("transfers.agentTitle")}
        subtitle={since ? `${t("transfers.since")} ${formatDate(since)}` : undefined}
      />
    </>
  );
}

function TransferRow({ transfer }: { transfer: DirectorTransfer }) {
  const t = useT();
  const { id, ref, expiresAt } = transfer;
  return (
    <ListItem
      chevron
      wrapTitle
      wrapSubtitle
      leadingIcon="swap"
      title={ref}
      subtitle={
        isOpen(transfer) && expiresAt
          ? `${t("transfers.answerBy")} ${formatDate(expiresAt)}`
          : undefined
      }
      right={<TransferBadge transfer={transfer} />}
      onPress={() => openTransfer(id)}
    />
  );
}

function ChangeAgent({ linkId, open }: { linkId: string; open: DirectorTransfer | undefined }) {
  const t = useT();
  const [isStarting, setIsStarting] = useState(() => peekKept(moveKey(linkId)) !== undefined);
  const [hasSent, setHasSent] = useState(false);
  if (open) {
    return (
      <>
        {hasSent && open.flow === "director" && (
          <Note tone="green" icon="check" title={t("transfers.requestSent")}>
            <TextLink
              align="flex-start"
              label={t("transfers.viewRequest")}
              onPress={() => openTransfer(open.id)}
            />
          </Note>
        )}
        <Footnote>{t("transfers.cantStartOpen")}</Footnote>
      </>
    );
  }
  function onSent(): void {
    setHasSent(true);
    setIsStarting(false);
  }
  return (
    <>
      {isStarting ? (
        <StartForm linkId={linkId} onSent={onSent} />
      ) : (
        <Button
          icon="swap"
          label={t("transfers.changeAgent")}
          onPress={() => setIsStarting(true)}
        />
      )}
      <TransferCode linkId={linkId} />
    </>
  );
}

function ForOwner({ linkId }: { linkId: string }) {
  const t = useT();
  const query = useTransfers(linkId);
  if (errorOf(query.error).code === "TRANSFER_DIRECTOR_OFF")
    return <Note tone="muted" icon="info" title={t("transfers.notInApp")} />;
  return (
    <>
      <Loaded query={query}>
        {({ items, archives }) => (
          <>
            {items.length > 0 && <SectionLabel>{t("transfers.providerChanges")}</SectionLabel>}
            {items.map((transfer) => (
              <TransferRow key={transfer.id} transfer={transfer} />
            ))}
            {archives.length > 0 && <SectionLabel>{t("transfers.previousAgents")}</SectionLabel>}
            {archives.map((archive) => (
              <ArchiveRow key={archive.id} archive={archive} />
            ))}
          </>
        )}
      </Loaded>
      <ReloadFailed query={query} />
      {/* Outside `Loaded`: a new transfer code is shown only once, so it must outlast a failed reload. */}
      {query.data && <ChangeAgent linkId={linkId} open={query.data.items.find(isOpen)} />}
    </>
  );
}

function ForViewer({ linkId }: { linkId: string }) {
  const t = useT();
  // A Viewer may not list transfers, but the team is frozen exactly while one is open.
  const hasOpenChange = useContacts(linkId).data?.frozen;
  return (
    <>
      {hasOpenChange && (
        <Note
          tone="amber"
          icon="swap"
          title={t("transfers.transferOpen")}
          text={t("transfers.transferOpenBody")}
        />
      )}
      <Note
        tone="muted"
        icon="lock"
        title={t("transfers.viewerAccess")}
        text={t("transfers.viewerAgentNote")}
      />
    </>
  );
}

export function AgentScreen() {
  const t = useT();
  const active = useEmployer();
  const { me, linkId, isViewer } = active;
  const query = useLinkQuery(linkId, `agent:${linkId}`, getAgent);
  const Rest = isViewer ? ForViewer : ForOwner;
  return (
    <Screen background="bg" statusBar="light" keyboard>
      <ListSurface
        header={<Header flat tall title={t("transfers.agentTitle")} onBack={goBack} />}
        query={query}
      >
        {me && !linkId ? (
          <EmptyState icon="building" title={t("profile.noCompanyTitle")} />
        ) : (
          <LinkGate state={active}>
            <Loaded query={query}>{(agent) => <Agent agent={agent} />}</Loaded>
          </LinkGate>
        )}
        {linkId && query.data && <Rest linkId={linkId} />}
      </ListSurface>
    </Screen>
  );
}
