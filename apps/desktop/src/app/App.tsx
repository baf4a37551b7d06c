/*
 * Assembles the client's root: the store, theme and language wrap a shell that holds the router,
 * the page announcer and the toasts. The shell also reads the session and lays the forced password
 * change over whatever page is open.
 */
import { ToastHost } from "@quorvex/ui/ToastHost";
import { UiProvider } from "@quorvex/ui/UiProvider";
import { lazy, Suspense } from "react";
import { Provider } from "react-redux";
import { RouterProvider } from "react-router/dom";
import { PageAnnouncer } from "../shared/components/PageAnnouncer.tsx";
import { LanguageProvider, useLanguage } from "../shared/i18n/language.tsx";
import { isUnexpired } from "../shared/session/storedSession.ts";
import { useEffectiveAuth } from "../shared/session/useSession.ts";
import { store } from "../shared/state/store.ts";
import { ThemeProvider } from "../shared/theme/theme.tsx";
import { router } from "./router.tsx";
import "./styles.css";

const ForcePasswordChange = lazy(() => import("../features/auth/ForcePasswordChange.tsx"));

/**
 * The dialog has a Suspense of its own without a fallback, so nothing shows while its code loads
 * and the router's page stays in place.
 */
function AppShell() {
  const { language } = useLanguage();
  const { user, token } = useEffectiveAuth().authState;
  // The store starts with an expired sign-in too, and the dialog would then cover the sign-in page.
  const mustChangePassword = user?.mustChangePassword && isUnexpired(token ?? "");
  return (
    <UiProvider language={language}>
      <RouterProvider router={router} />
      <Suspense>{mustChangePassword && <ForcePasswordChange />}</Suspense>
      <PageAnnouncer />
      <ToastHost />
    </UiProvider>
  );
}

/**
 * AppShell is a component of its own because useLanguage has to run below LanguageProvider.
 */
export function App() {
  return (
    <Provider store={store}>
      <ThemeProvider>
        <LanguageProvider>
          <AppShell />
        </LanguageProvider>
      </ThemeProvider>
    </Provider>
  );
}
