import type { CompanyEntry } from "@quorvex/contracts/api/mobile/me";
import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { Fragment } from "react";
import { View } from "react-native";
import { Badge } from "../../components/Badge";
import { Icon } from "../../components/Icon";
import { IconTile } from "../../components/IconTile";
import { ListItem } from "../../components/ListItem";
import { SectionLabel } from "../../components/SectionLabel";
import { Segment } from "../../components/Segment";
import { Column } from "../../components/Stack";
import { choiceBorder } from "../../components/surfaces";
import { useMe } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { isWaiting } from "../../lib/activeLink";
import { companyInitials } from "../../lib/initials";
import { useTheme } from "../../theme/ThemeProvider";
import { choiceLabel, roleLabel } from "./roleLabels";

type RoleEntry = CompanyEntry["roles"][number];

export interface CompanyListProps {
  companies: readonly CompanyEntry[];
  activeLinkId: string | null;
  onPick: (role: LinkKind, linkId: string) => void;
}

const isFormer = ({ section }: CompanyEntry): boolean => section === "previous";

function CompanyRow({
  company,
  activeLinkId,
  onPick,
}: Omit<CompanyListProps, "companies"> & { company: CompanyEntry }) {
  const theme = useTheme();
  const t = useT();
  const { name, roles } = company;
  const links = useMe().data?.links ?? [];
  const waiting = links.filter(isWaiting);
  const open = roles.filter((entry) => waiting.every(({ linkId }) => linkId !== entry.linkId));
  const active = open.find(({ linkId }) => linkId === activeLinkId);
  const pick = (entry: RoleEntry | undefined) => entry && onPick(entry.kind, entry.linkId);
  const check = (
    <View role="img" aria-label={t("profile.selected")}>
      <Icon name="check" strokeWidth={2.4} color={theme.colors.accent} />
    </View>
  );
  return (
    <Column gap={8}>
      <View
        style={[
          choiceBorder(theme, Boolean(active)),
          { borderRadius: theme.radius.card + theme.border.focus },
        ]}
      >
        <ListItem
          wrapTitle
          leading={
            <IconTile text={companyInitials(name)} tone={isFormer(company) ? "muted" : "violet"} />
          }
          title={name}
          subtitle={[...new Set(roles.map((entry) => roleLabel(entry, t)))].join(" · ")}
          detail={
            open.length < roles.length && (
              <Badge tone="amber" label={t("auth.resultPendingTitle")} />
            )
          }
          right={active && check}
          chevron={open.length === 1 && !isFormer(company)}
          onPress={open.length > 0 ? () => pick(active ?? open[0]) : undefined}
        />
      </View>
      {open.length > 1 && (
        <Segment
          options={open.map((entry) => ({
            key: entry.linkId,
            label: choiceLabel(entry, roles, links, t),
          }))}
          value={activeLinkId}
          onChange={(key) => pick(open.find(({ linkId }) => linkId === key))}
        />
      )}
    </Column>
  );
}

/** Current companies, then former employers. A pick sets the company and the role together. */
export function CompanyList({ companies, ...choice }: CompanyListProps) {
  const t = useT();
  const sections = [
    { heading: t("profile.current"), rows: companies.filter((company) => !isFormer(company)) },
    { heading: t("profile.former"), rows: companies.filter(isFormer) },
  ].filter(({ rows }) => rows.length > 0);
  return (
    <Column gap={12}>
      {sections.map(({ heading, rows }) => (
        <Fragment key={heading}>
          <SectionLabel>{heading}</SectionLabel>
          {rows.map((company) => (
            <CompanyRow key={company.companyId} company={company} {...choice} />
          ))}
        </Fragment>
      ))}
    </Column>
  );
}
