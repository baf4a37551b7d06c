/*
 * Shows how much of the storage quota is used, as a bar with its figures, and below it the size of
 * each of three pools; until the report has loaded it renders nothing.
 */
import type { StorageReport } from "@quorvex/contracts/api/files";
import type { FolderPool } from "@quorvex/contracts/file";
import { Progress } from "@quorvex/ui/Progress";
import { formatFileSize } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { quotaUse } from "./quota.ts";
import { texts } from "./texts.ts";

export function StorageQuotaBar({ stats }: { stats: StorageReport | null }) {
  const t = useT(texts);
  if (!stats) return null;
  const { used, bytes, tier } = stats.quota;
  const { percent, tone } = quotaUse(stats.quota);
  // A pool without an entry counts as 0 bytes. The space between number and unit becomes a
  // non-breaking one, so a line can't end between them.
  const sizeOf = (pool: FolderPool) =>
    formatFileSize(stats.agent.byPool[pool]?.bytes ?? 0).replace(" ", "\u00A0");
  return (
    <div className="px-1">
      <Progress
        label={t("filesModule.quota.title")}
        value={percent}
        tone={tone}
        detail={`${formatFileSize(used)} / ${formatFileSize(bytes)} (${tier})`}
      />
      <p className="mt-1.5 text-xs text-muted tabular-nums">
        {t("filesModule.quota.byPool", {
          pool: sizeOf("pool"),
          docs: sizeOf("documents"),
          payslips: sizeOf("payslips"),
        })}
      </p>
    </div>
  );
}
