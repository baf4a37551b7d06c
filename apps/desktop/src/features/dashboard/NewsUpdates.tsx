import type { HmrcDate, NewsListItem, PollView } from "@quorvex/contracts/api/dashboard";
import { HmrcDatesSection } from "./HmrcDatesSection.tsx";
import { NewsSection } from "./NewsSection.tsx";
import { PollSection } from "./PollSection.tsx";

interface Props {
  news?: NewsListItem[];
  poll?: PollView | null;
  hmrcDates?: HmrcDate[];
}

/** An empty section renders no element, so the dividers stand only between sections that show something. */
export function NewsUpdates({ news, poll, hmrcDates }: Props) {
  return (
    <div className="min-w-0 divide-y rounded-xl border bg-surface shadow-card empty:hidden">
      <HmrcDatesSection items={hmrcDates} />
      <NewsSection items={news} />
      <PollSection poll={poll} />
    </div>
  );
}
