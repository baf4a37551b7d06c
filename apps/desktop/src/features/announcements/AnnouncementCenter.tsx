/*
 * Takes the open urgent announcements from the shared hook, gives the first to a danger banner
 * with its actions, and folds the rest into a count beside the title. The alert hook runs on each
 * render, whether or not there is a banner to show.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Scroller } from "@quorvex/ui/Scroller";
import { Megaphone } from "lucide-react";
import { useAnnouncementAlerts } from "../../shared/announcements/announcementAlerts.ts";
import { useAnnouncements } from "../../shared/announcements/announcements.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { AnnouncementActions } from "./AnnouncementActions.tsx";
import { texts } from "./texts.ts";

/** Raises the alerts of new announcements, and shows the newest unread urgent one as a strip. */
export function AnnouncementCenter() {
  const t = useT(texts);
  const [first, ...others] = useAnnouncements().urgent;
  // Stays above the early return: React needs the same hooks on each render, and alerts are due
  // even when nothing urgent is open.
  useAnnouncementAlerts();
  if (!first) return null;

  // With three urgent announcements, others holds two, so the title ends in "2 more"; with one,
  // the count is left out.
  const title = (
    <>
      <span className="mr-2 text-danger">{t("announcements.urgent")}</span> {first.title}{" "}
      {others.length > 0 && (
        <span className="ml-2 text-xs font-medium whitespace-nowrap text-muted">
          {t("announcements.more", { n: others.length })}
        </span>
      )}
    </>
  );
  // The key changes with the announcement, so React mounts a new banner and keeps no state from
  // the last one.
  return (
    <Banner
      key={first.id}
      tone="danger"
      icon={Megaphone}
      title={title}
      actions={<AnnouncementActions announcement={first} />}
    >
      {first.body && <Scroller className="max-h-20 whitespace-pre-line">{first.body}</Scroller>}
    </Banner>
  );
}
