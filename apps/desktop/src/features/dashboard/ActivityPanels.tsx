import type { ActivityFile, ActivityItem, ActivityPayroll } from "@quorvex/contracts/api/dashboard";
import { Badge } from "@quorvex/ui/Badge";
import { cn } from "@quorvex/ui/cn.ts";
import { ArrowRight, Building2, CircleUser, Folder, User, UserCog, Users } from "lucide-react";
import { createElement } from "react";
import { formatTime } from "../../shared/formats/dates.ts";
import { formatMoney, NO_VALUE } from "../../shared/formats/money.ts";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import type { Theme } from "../activity/look.ts";
import { texts } from "./texts.ts";
import { fileIcon, shareLabelKey } from "./wording.ts";

const BOXES = [
  { title: "paymentOverview", fields: ["gross", "net"] },
  { title: "employerOverview", fields: ["employerNic", "employerPension", "employerCost"] },
] as const;

const TARGET_ICON = { company: Building2, employee: User, team: Users, user: UserCog };

export function PayrollPanel({ payroll, theme }: { payroll: ActivityPayroll; theme: Theme }) {
  const t = useT(texts);
  const boxes = BOXES.map(({ title, fields }) => ({
    title,
    fields: fields.filter((field) => payroll[field] !== undefined),
  })).filter(({ fields }) => fields.length > 0);
  if (boxes.length === 0) return null;
  return (
    <div className="mt-1 grid gap-2 @md:grid-cols-2">
      {boxes.map(({ title, fields }) => (
        <div key={title} className={cn("rounded-lg px-3 py-2.5 text-sm", theme.panel)}>
          <p className="mb-1 text-xs font-semibold">{t(`activityFlow.payroll.${title}`)}</p>
          <dl>
            {fields.map((field) => (
              <div key={field} className="flex justify-between gap-3">
                <dt className={theme.arrow}>{t(`activityFlow.payroll.${field}`)}</dt>
                <dd className="font-medium tabular-nums">{formatMoney(payroll[field])}</dd>
              </div>
            ))}
          </dl>
        </div>
      ))}
    </div>
  );
}

export function FilePanel({
  row,
  file,
  theme,
}: {
  row: ActivityItem;
  file: ActivityFile;
  theme: Theme;
}) {
  const t = useT(texts);
  const { targets, folder } = file;
  const facts = [
    typeof file.size === "number" && formatFileSize(file.size),
    formatTime(row.createdAt),
  ];
  return (
    <div className={cn("mt-1 flex flex-col gap-2 rounded-lg px-3 py-2.5 text-xs", theme.panel)}>
      <p className="font-semibold">{t("activityFlow.files.uploadedFiles")}</p>
      <div className="flex items-center gap-2.5">
        <span className={cn("grid size-8 shrink-0 place-items-center rounded-md", theme.chip)}>
          {createElement(fileIcon(file.mime))}
        </span>
        <div className="min-w-0">
          <p title={file.name} className="truncate text-sm font-medium">
            {file.name ?? NO_VALUE}
          </p>
          <p className={theme.arrow}>{facts.filter(Boolean).join(" · ")}</p>
        </div>
      </div>
      {targets && targets.list.length > 0 && (
        <p className="flex flex-wrap items-center gap-1.5">
          {t(shareLabelKey(row.action))}
          {targets.list.map(({ kind, name }) => (
            <Badge key={`${kind} ${name}`} icon={kind ? TARGET_ICON[kind] : CircleUser}>
              {name ?? t(`activityFlow.files.kind.${kind ?? "user"}`)}
            </Badge>
          ))}
          {!!targets.more && t("activityFlow.files.moreTargets", { count: targets.more })}
        </p>
      )}
      {(folder?.from ?? folder?.to) && (
        <p className="flex flex-wrap items-center gap-1.5">
          {t("activityFlow.files.movedLabel")}
          <Badge icon={Folder}>{folder?.from ?? t("activityFlow.files.noFolder")}</Badge>
          <ArrowRight className={theme.arrow} />
          <Badge icon={Folder}>{folder?.to ?? t("activityFlow.files.noFolder")}</Badge>
        </p>
      )}
    </div>
  );
}
