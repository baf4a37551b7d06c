import type { DirectorArchive, DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import { View } from "react-native";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { ListItem } from "../../components/ListItem";
import { Column, Row } from "../../components/Stack";
import { useT } from "../../i18n/language";
import { formatDate } from "../../lib/format";
import { useTheme } from "../../theme/ThemeProvider";
import { stBadge, stepsOf } from "./transferState";

export function TransferBadge({ transfer }: { transfer: DirectorTransfer }) {
  const t = useT();
  const [tone, label] = stBadge(transfer);
  return <Badge tone={tone} label={t(label)} />;
}

export function ArchiveRow({ archive: { office, until, paused } }: { archive: DirectorArchive }) {
  const t = useT();
  return (
    <ListItem
      leadingIcon="lock"
      tone="muted"
      title={office}
      subtitle={t("transfers.readOnlyUntil", { date: formatDate(until) })}
      right={paused && <Badge tone="amber" label={t("transfers.stPaused")} />}
    />
  );
}

export function StepsTimeline({ transfer }: { transfer: DirectorTransfer }) {
  const t = useT();
  const { colors, space, border } = useTheme();
  const side = space.scale[10];
  const dots = {
    done: { backgroundColor: colors.accent },
    current: { backgroundColor: colors.accent },
    declined: { backgroundColor: colors.rose },
    pending: { borderWidth: border.hairline, borderColor: colors.text2 },
  };
  return (
    <Card>
      <Column gap={12}>
        {stepsOf(transfer).map(([label, state], index) => (
          <Row key={label} gap={12}>
            <View style={[{ width: side, height: side, borderRadius: side }, dots[state]]} />
            <Column fill>
              <AppText lines={1} color={state === "pending" ? "text2" : "text1"}>
                {t(label)}
              </AppText>
            </Column>
            {index === 0 && <Footnote>{formatDate(transfer.createdAt)}</Footnote>}
          </Row>
        ))}
      </Column>
    </Card>
  );
}
