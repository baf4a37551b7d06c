import { Button } from "@quorvex/ui/Button";
import { Page } from "@quorvex/ui/Page";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { usePageFocus } from "@quorvex/ui/usePageFocus.ts";
import { LogOut } from "lucide-react";
import { Suspense } from "react";
import { Link, Outlet, useLocation } from "react-router";
import { useLogoutMutation } from "../../shared/session/authApi.ts";
import { clearCredentials } from "../../shared/session/authSlice.ts";
import { useAdmin, useAppDispatch } from "../../shared/state/hooks.ts";
import { Sidebar } from "./Sidebar.tsx";

function Header() {
  const admin = useAdmin();
  const dispatch = useAppDispatch();
  const [logout] = useLogoutMutation();

  /** Signs out even if the server can't be reached. `ProtectedRoute` then shows the login page. */
  async function signOut() {
    await logout();
    dispatch(clearCredentials());
  }

  return (
    <header className="flex h-14 shrink-0 items-center gap-4 border-b bg-surface px-5 text-sm lg:px-8">
      <p className="mr-auto truncate text-muted">Tax-year configuration</p>
      {admin && (
        <Link
          to="/settings"
          title="Settings, and your password"
          className="truncate rounded-sm font-medium hover:underline"
        >
          {admin.name} <span className="font-normal text-muted">({admin.role})</span>
        </Link>
      )}
      <Button size="sm" icon={LogOut} onClick={signOut}>
        Logout
      </Button>
    </header>
  );
}

const loadingPage = (
  <div aria-busy>
    <Page>
      <SkeletonRows />
    </Page>
  </div>
);

export function AdminLayout() {
  const { pathname } = useLocation();
  const page = usePageFocus(pathname);
  return (
    <div className="flex h-dvh">
      <Sidebar />
      <div className="flex min-w-0 flex-1 flex-col">
        <Header />
        {/* The key resets the page's state and scroll position, so nothing of one record shows under another. */}
        <main
          key={pathname}
          ref={page}
          // eslint-disable-next-line jsx-a11y/no-noninteractive-tabindex -- the keyboard must be able to scroll a page without controls
          tabIndex={0}
          className="relative min-h-0 flex-1 overflow-y-auto outline-none"
        >
          <Suspense fallback={loadingPage}>
            <Outlet />
          </Suspense>
        </main>
      </div>
    </div>
  );
}
