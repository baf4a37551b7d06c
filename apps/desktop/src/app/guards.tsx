import { Page, PageHeader } from "@quorvex/ui/Page";
import { Spinner } from "@quorvex/ui/Spinner";
import { type ReactNode, useEffect, useEffectEvent, useState } from "react";
import { Navigate, useLocation, useNavigate, useParams } from "react-router";
import { accessRefused } from "../shared/api/client.ts";
import { companiesAPI } from "../shared/api/services/companies.ts";
import { useHasUnsavedWork } from "../shared/components/LeaveGuard.tsx";
import { useLoad } from "../shared/hooks/useLoad.ts";
import { useT } from "../shared/i18n/language.tsx";
import { canAccessRoute } from "../shared/navigation/access.ts";
import { loadUserFromStorage } from "../shared/session/storedSession.ts";
import { useUser } from "../shared/session/useSession.ts";
import { WindowFrame } from "../shared/shell/WindowFrame.tsx";
import { texts } from "./texts.ts";

export function FullScreenSpinner() {
  return (
    <WindowFrame>
      <div className="dark grid flex-1 place-items-center">
        <Spinner className="size-6" />
      </div>
    </WindowFrame>
  );
}

/** Checks the stored sign-in on every navigation. */
export function PrivateRoute({ children }: { children: ReactNode }) {
  const { pathname, search } = useLocation();
  const user = useUser();
  const [hadUser] = useState(user !== null);
  const session = loadUserFromStorage();

  if (!session) {
    // After a sign-out somebody else may sign in, and mustn't land on the last person's page.
    const signedOut = hadUser && !user;
    return <Navigate to="/login" replace state={signedOut ? null : { from: pathname + search }} />;
  }
  if (!canAccessRoute(session.user.type, pathname)) return <Navigate to="/" replace />;
  // The server refuses everything until the password is changed; the page then loads afresh.
  if (session.user.mustChangePassword) return <WindowFrame />;
  return children;
}

/**
 * Shows a note in place of the page if the company has moved to another office or to a colleague. Access is checked only
 * after a refusal, so ordinary pages make no further request.
 */
export function CompanyRoute({ children }: { children: ReactNode }) {
  const t = useT(texts);
  const navigate = useNavigate();
  const { companyId = "" } = useParams();
  const user = useUser();
  const [refusedId, setRefusedId] = useState<string>();
  const hasUnsavedWork = useHasUnsavedWork();
  const noteRefusal = useEffectEvent(() => {
    // What was typed can't be saved any more, but it can still be read.
    if (!hasUnsavedWork()) setRefusedId(companyId);
  });
  useEffect(() => accessRefused.subscribe(() => noteRefusal()), []);
  const { error } = useLoad(() => companiesAPI.getById(companyId), [companyId], {
    enabled: refusedId === companyId,
  });
  // A refusal with a code is about the account or the network.
  if (error?.statusCode !== 403 || error.code) return children;
  return (
    <Page>
      <PageHeader
        title={t(user?.type === "team" ? "lostCompany.member" : "lostCompany.owner")}
        back={{ label: t("navigation.companies"), onClick: () => void navigate("/companies") }}
      />
    </Page>
  );
}

/** Decides once, so that the sign-in page chooses where a new sign-in goes. */
export function PublicRoute({ children }: { children: ReactNode }) {
  const [session] = useState(loadUserFromStorage);
  return session ? <Navigate to="/" replace /> : children;
}
