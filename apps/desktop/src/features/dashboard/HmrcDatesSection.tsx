import type { HmrcDate } from "@quorvex/contracts/api/dashboard";
import { cn } from "@quorvex/ui/cn.ts";
import { IconTile } from "@quorvex/ui/IconTile";
import { TONE_TEXT } from "@quorvex/ui/tone.ts";
import {
  CalendarDays,
  Coins,
  FileCheck,
  FileText,
  PoundSterling,
  Receipt,
  Send,
} from "lucide-react";
import { dashboardAPI } from "../../shared/api/services/office.ts";
import { dayLabel } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { SideSection } from "./SideSection.tsx";
import { type T, texts } from "./texts.ts";
import { usePart } from "./usePart.ts";
import { dueText } from "./wording.ts";

const URGENT_DAYS = 7;
const ICON = {
  fps: Send,
  payePayment: PoundSterling,
  eps: FileCheck,
  newTaxYear: CalendarDays,
  p60: FileText,
  p11d: Receipt,
  class1a: Coins,
};

export const deadlineLabel = ({ key, title }: HmrcDate, t: T) =>
  t.find(`newsUpdates.hmrcDates.rows.${key}`) ?? title;

export function HmrcDatesSection({ items }: { items?: HmrcDate[] }) {
  const t = useT(texts);
  const part = usePart(
    items,
    async (signal) => (await dashboardAPI.hmrcDates(undefined, { signal })).data.items,
  );
  return (
    <SideSection title={t("newsUpdates.hmrcDates.title")} part={part}>
      {(dates) => (
        <ul className="flex flex-col gap-3">
          {dates.map((item) => {
            const tone = item.daysLeft <= URGENT_DAYS ? "warning" : "neutral";
            return (
              <li key={`${item.key} ${item.date}`} className="flex items-center gap-3">
                <IconTile icon={ICON[item.key] ?? CalendarDays} tone={tone} className="size-8" />
                <div className="min-w-0 flex-1 text-sm">
                  <p className="font-medium">{deadlineLabel(item, t)}</p>
                  <p
                    className={cn(
                      "text-xs",
                      tone === "neutral" ? "text-muted" : `font-semibold ${TONE_TEXT[tone]}`,
                    )}
                  >
                    {dueText(item.daysLeft, t)}
                  </p>
                </div>
                <time
                  dateTime={item.date}
                  className="text-sm font-semibold whitespace-nowrap tabular-nums"
                >
                  {dayLabel(item.date, t.language)}
                </time>
              </li>
            );
          })}
        </ul>
      )}
    </SideSection>
  );
}
