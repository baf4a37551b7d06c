import { useLocalSearchParams } from "expo-router";
import { useState } from "react";
import { AppText } from "../../components/AppText";
import { Badge } from "../../components/Badge";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { EmptyState } from "../../components/EmptyState";
import { ErrorState } from "../../components/ErrorState";
import { Header } from "../../components/Header";
import { HeroSurface } from "../../components/HeroSurface";
import { Icon } from "../../components/Icon";
import { IconButton } from "../../components/IconButton";
import { type IconName, ICONS } from "../../components/icons/icons";
import { KeyValueRow } from "../../components/KeyValueRow";
import { ListItem } from "../../components/ListItem";
import { ListSurface } from "../../components/ListSurface";
import { Money } from "../../components/Money";
import { Note } from "../../components/Note";
import { OfflineBanner } from "../../components/OfflineBanner";
import { Screen } from "../../components/Screen";
import { SectionLabel } from "../../components/SectionLabel";
import { ShellHeader } from "../../components/ShellHeader";
import { Skeleton } from "../../components/Skeleton";
import { Spinner } from "../../components/Spinner";
import { Row } from "../../components/Stack";
import { TabBar } from "../../components/TabBar";
import { Tag } from "../../components/Tag";
import { useT } from "../../i18n/language";
import { money } from "../../lib/format";
import { useAppearance, useTheme } from "../../theme/ThemeProvider";

const COMPANY = "Pennine Joinery Ltd";
const WRAP = { flexWrap: "wrap" } as const;

export function HomePage() {
  const { space, colors } = useTheme();
  const t = useT();
  const tabs = [
    { key: "home", label: t("common.home"), icon: "home" },
    { key: "alerts", label: t("common.notifications"), icon: "bell" },
    { key: "more", label: t("common.profile"), icon: "more" },
  ] as const;
  const [tab, setTab] = useState<(typeof tabs)[number]["key"]>("home");
  const header = (
    <ShellHeader
      rowsOnly
      many
      companyName={COMPANY}
      companyInitials="PJ"
      avatar="AH"
      unread={3}
      greeting={t("payslips.hello", { name: "Amelia" })}
      roleChip="Owner"
    />
  );
  return (
    <Screen background="bg" statusBar="light">
      <HeroSurface header={header} padFull={space.topHomeBottom}>
        <Card lift style={{ gap: space.scale[8] }}>
          <AppText variant="sub" color="text2">
            {t("payslips.takeHome", { month: "October" })}
          </AppText>
          <Money big value={2747.44} />
          <Row gap={8} style={WRAP}>
            <Tag label="Tax code" value="1257L" />
            <Tag label="NI" value="A" />
          </Row>
        </Card>
        <Card>
          <Money big value={-1234567.89} />
          <Row gap={16}>
            <Money big value={null} testID="money.missing" />
            <Money big hidden value={1} />
            <Money hidden value={1} />
          </Row>
          <KeyValueRow
            swatch={colors.barP1}
            label="Income tax for the year to date"
            value={money(12345.6)}
          />
          <KeyValueRow strong label="Total" value={money(15000)} />
        </Card>
        <SectionLabel>Rows</SectionLabel>
        <ListItem
          chevron
          leadingText="OCT"
          title="October 2026"
          subtitle="Paid 28 Oct 2026"
          right={<Money value={2747.44} />}
          onPress={() => setTab("home")}
        />
        <ListItem
          leadingIcon="doc"
          tone="muted"
          title="Contract.pdf"
          action={<IconButton icon="dots" label="Actions" color="text2" />}
        />
        <Note
          tone="amber"
          icon="alert"
          title="This payslip was corrected"
          text="The earlier version no longer counts."
        />
        <Row gap={6} style={WRAP}>
          {(["neutral", "amber", "green", "red", "violet"] as const).map((tone) => (
            <Badge key={tone} tone={tone} label={tone} />
          ))}
        </Row>
        <Card>
          <Row gap={12} style={WRAP}>
            {(Object.keys(ICONS) as IconName[]).map((name) => (
              <Icon key={name} name={name} color={colors.text1} />
            ))}
          </Row>
        </Card>
      </HeroSurface>
      <TabBar tabs={tabs} active={tab} onPress={setTab} />
    </Screen>
  );
}

export function StatesPage() {
  const t = useT();
  const [isLoading, setIsLoading] = useState(false);
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat tall title="States" />}
        query={{ reloadError: "no answer", refetch: () => Promise.resolve() }}
      >
        <OfflineBanner />
        <EmptyState
          icon="lock"
          tone="rose"
          title={t("common.noAccessTitle")}
          text={t("common.noAccessBody")}
        />
        {isLoading ? (
          <>
            <Spinner label={t("common.loading")} />
            <Skeleton height={72} />
            <Button busy label={t("common.save")} />
          </>
        ) : (
          <ErrorState onRetry={() => setIsLoading(true)} />
        )}
      </ListSurface>
    </Screen>
  );
}

export function ListPage() {
  const { rows = "500" } = useLocalSearchParams<{ rows?: string }>();
  const { theme, setMode } = useAppearance();
  const [items, setItems] = useState<number[]>([]);
  const actions = (
    <>
      <IconButton
        icon="plus"
        label="Fill the list"
        onPress={() => setItems(Array.from({ length: Number(rows) }, (_, index) => index + 1))}
      />
      <IconButton
        icon="swap"
        label="Switch the look"
        onPress={() => setMode(theme.scheme === "dark" ? "light" : "dark")}
      />
    </>
  );
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<ShellHeader flat title="Employees" companyName={COMPANY} rightAction={actions} />}
        list={{
          items,
          keyOf: String,
          renderItem: (item) => (
            <ListItem
              leadingText={String(item)}
              title={`Employee ${item}`}
              subtitle="Joiner"
              right={<Badge tone="green" label="Active" />}
            />
          ),
        }}
      />
    </Screen>
  );
}
