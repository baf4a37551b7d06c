/*
 * Draws the window around the signed-in pages: sidebar, banners, the page itself and the footer.
 * The router fills the outlet with the current page, while the sidebar, pollers and bridges stand
 * outside the keyed `main` and stay mounted as the path changes. The path also goes to
 * `usePageFocus`, whose ref is shared by `main` and the skip button. Toasts are cleared by an
 * effect's cleanup, so that happens when the layout unmounts, not on each navigation.
 */
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { clearToasts } from "@quorvex/ui/toast.ts";
import { usePageFocus } from "@quorvex/ui/usePageFocus.ts";
import { ArrowLeftRight } from "lucide-react";
import { useEffect } from "react";
import { Outlet, useLocation, useNavigation } from "react-router";
import { AnnouncementCenter } from "../../features/announcements/AnnouncementCenter.tsx";
import { ChatBridge } from "../../features/chat/ChatBridge.tsx";
import { ChatBubble } from "../../features/chat/ChatBubble.tsx";
import { NotificationPoller } from "../../features/notifications/NotificationPoller.tsx";
import { LeaveGuards } from "../../shared/components/LeaveGuard.tsx";
import { useT } from "../../shared/i18n/language.tsx";
import { usePresenceBridge } from "../../shared/presence/presence.ts";
import { useLiveConnection } from "../../shared/realtime/useLive.ts";
import { useTransferBanner } from "../../shared/realtime/useTransferBanner.ts";
import { openExternal } from "../../shared/shell/bridge.ts";
import { WindowFrame } from "../../shared/shell/WindowFrame.tsx";
import { texts } from "../texts.ts";
import { Sidebar } from "./Sidebar.tsx";

/** Set when the client is built. Without it the footer's name is plain text. */
const WEBSITE_URL = import.meta.env["VITE_WEBSITE_URL"] as string | undefined;

/** The frame of every signed-in page. It lives as long as the sign-in, and so do the live parts. */
export default function Layout() {
  const t = useT(texts);
  const { pathname } = useLocation();
  // True while the router waits for the next page's code or loader. The old page stays on screen
  // meanwhile, with a thin bar above it.
  const isNavigating = useNavigation().state === "loading";
  const page = usePageFocus(pathname);
  // Called here rather than in a page, because a page unmounts on navigation.
  useLiveConnection();
  // Toasts name people and companies, which the next person to sign in mustn't see.
  useEffect(() => clearToasts, []);

  // The path as key makes React build `main` anew for each page, so scrolling starts at the top
  // and the fade runs again. A change of the query alone keeps it. `LeaveGuards` is inside and
  // starts afresh with it.
  return (
    <WindowFrame>
      <Button
        variant="primary"
        className="no-drag fixed top-9 left-3 z-50 not-focus:-top-20"
        onClick={() => page.current?.focus()}
      >
        {t("layout.skip")}
      </Button>
      <Sidebar />
      <div className="flex min-w-0 flex-1 flex-col pr-2">
        <div className="relative flex min-h-0 flex-1 flex-col overflow-hidden rounded-xl bg-canvas ring-1 ring-white/8">
          {isNavigating && (
            <div
              aria-busy
              className="absolute inset-x-0 top-0 z-10 h-0.5 animate-pulse bg-accent"
            />
          )}
          <div className="flex flex-col gap-2 px-2 not-empty:pt-2">
            <AnnouncementCenter />
            <CompanyTransferringBanner />
          </div>
          <main
            key={pathname}
            ref={page}
            // oxlint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard must be able to scroll the page
            tabIndex={0}
            className="relative flex min-h-0 flex-1 animate-fade-in flex-col overflow-auto rounded-xl outline-none"
          >
            <LeaveGuards>
              <Outlet />
            </LeaveGuards>
          </main>
        </div>
        <Footer />
      </div>
      <NotificationPoller />
      <PresenceBridge />
      <ChatBridge />
      <ChatBubble />
    </WindowFrame>
  );
}

/**
 * A component of its own, so that a state change in the hook renders this and not the whole
 * layout.
 */
function PresenceBridge() {
  usePresenceBridge();
  return null;
}

function CompanyTransferringBanner() {
  const t = useT(texts);
  const { isShown, hide } = useTransferBanner();
  // Nothing at all may be rendered here, not even an empty box: the parent takes its top padding
  // only while it has content.
  if (!isShown) return null;
  return (
    <Banner tone="warning" icon={ArrowLeftRight} onClose={hide}>
      {t("companyTransfer.errors.COMPANY_TRANSFERRING")}
    </Banner>
  );
}

/**
 * The address is fixed at build time, and an empty one counts as none. A button is used, so a
 * click doesn't by itself navigate the app's own window.
 */
function Footer() {
  const t = useT(texts);
  return (
    <footer className="dark flex h-7 shrink-0 items-center justify-between pr-14 pl-3 text-2xs text-subtle">
      {WEBSITE_URL ? (
        <button type="button" className="hover:text-ink" onClick={() => openExternal(WEBSITE_URL)}>
          © Quorvex
        </button>
      ) : (
        <span>© Quorvex</span>
      )}
      <span>{t("layout.version")}</span>
    </footer>
  );
}
