/*
 * Renders up to two buttons for an announcement: one opens its link, if it has one, and one marks
 * it read while it is unread. They work independently, so opening the link does not call
 * `markRead` here. The parent supplies the announcement and may pass `onOpen` to hear of an opened
 * link.
 */
import type { AnnouncementView } from "@quorvex/contracts/api/announcements";
import { Button } from "@quorvex/ui/Button";
import { useNavigate } from "react-router";
import { announcements } from "../../shared/announcements/announcements.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { openAnnouncementLink } from "../../shared/shell/bridge.ts";
import { texts } from "./texts.ts";

interface Props {
  announcement: AnnouncementView;
  onOpen?: () => void;
}

export function AnnouncementActions({ announcement: { id, link, read }, onOpen }: Props) {
  const t = useT(texts);
  // Hooks may run only during render, so `navigate` is obtained here and handed on by the click
  // handler.
  const navigate = useNavigate();
  const markRead = useAction(() => announcements.markRead(id));

  function open(address: string): void {
    openAnnouncementLink(address, navigate);
    // Called after the link has been handed over, and not when the announcement is marked read.
    onOpen?.();
  }

  return (
    <>
      {link && (
        <Button size="sm" onClick={() => open(link)}>
          {t("announcements.open")}
        </Button>
      )}
      {!read && (
        <Button size="sm" onClick={markRead.attempt}>
          {t("announcements.readIt")}
        </Button>
      )}
    </>
  );
}
