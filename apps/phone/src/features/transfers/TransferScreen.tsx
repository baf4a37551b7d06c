import type { DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { errorOf } from "../../api/apiError";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { EmptyState } from "../../components/EmptyState";
import { Footnote } from "../../components/Footnote";
import { Header } from "../../components/Header";
import { KeyValueRow } from "../../components/KeyValueRow";
import { LinkGate } from "../../components/LinkGate";
import { ListSurface } from "../../components/ListSurface";
import { Loaded } from "../../components/Loaded";
import { Note } from "../../components/Note";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { useEmployer } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { goBack, useParam } from "../../lib/navigation";
import { Decisions, PreviousAgent } from "./TransferActions";
import { StepsTimeline, TransferBadge } from "./TransferParts";
import { isOpen } from "./transferState";
import { useTransfer } from "./useTransferWrite";

function Facts({ transfer }: { transfer: DirectorTransfer }) {
  const t = useT();
  const { flow, fromOffice, toOffice, createdAt, expiresAt } = transfer;
  const agent = flow === "to_agent" ? toOffice : fromOffice;
  return (
    <>
      <Card>
        <Column gap={8}>
          <Row gap={8} style={{ justifyContent: "space-between" }}>
            <Footnote>{t("transfers.providerChange")}</Footnote>
            <TransferBadge transfer={transfer} />
          </Row>
          <AppText variant="title">{t("transfers.moveTo", { office: toOffice })}</AppText>
          <AppText color="text2">{t("transfers.from", { office: fromOffice })}</AppText>
        </Column>
      </Card>
      <Card>
        <KeyValueRow
          label={t("transfers.startedBy")}
          value={flow === "director" ? t("transfers.startedByYou") : agent}
        />
        <KeyValueRow label={t("transfers.requested")} value={formatDate(createdAt)} />
        {isOpen(transfer) && expiresAt && (
          <KeyValueRow label={t("transfers.answerBy")} value={formatDate(expiresAt)} />
        )}
      </Card>
      <SectionLabel>{t("transfers.steps")}</SectionLabel>
      <StepsTimeline transfer={transfer} />
      {isOpen(transfer) && (
        <Note
          tone="amber"
          icon="swap"
          title={t("transfers.openWorkMoves")}
          text={t("transfers.openWorkMovesBody")}
        />
      )}
    </>
  );
}

export function TransferScreen() {
  const t = useT();
  const active = useEmployer();
  const { me, linkId, isViewer } = active;
  const id = useParam("id");
  const query = useTransfer(isViewer ? null : linkId, id);
  const title = query.data?.transfer.ref ?? t("transfers.providerChange");
  const isMissing = (me && !linkId) || errorOf(query.error).status === 404;
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface header={<Header flat tall title={title} onBack={goBack} />} query={query}>
        {isViewer && (
          <Note
            tone="muted"
            icon="lock"
            title={t("transfers.ownersOnly")}
            text={t("transfers.ownersOnlyBody")}
          />
        )}
        {isMissing && <EmptyState icon="swap" title={t("transfers.noChange")} />}
        {!isViewer && !isMissing && (
          <LinkGate state={active}>
            <Loaded query={query}>
              {({ transfer }) => (
                <>
                  <Facts transfer={transfer} />
                  <Decisions linkId={linkId ?? ""} transfer={transfer} />
                  {transfer.status === "completed" && (
                    <PreviousAgent linkId={linkId ?? ""} transfer={transfer} />
                  )}
                </>
              )}
            </Loaded>
          </LinkGate>
        )}
      </ListSurface>
    </Screen>
  );
}
