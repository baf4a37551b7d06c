import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { InviteGroupView, InviteItem } from "@quorvex/contracts/phoneAccess";
import { router } from "expo-router";
import { useEffect, useState } from "react";
import { errorOf } from "../../api/apiError";
import { IS_DESIGN } from "../../api/buildConfig";
import { resolveInvite } from "../../api/invites";
import { getMe } from "../../api/me";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { ErrorState } from "../../components/ErrorState";
import { FormScreen } from "../../components/FormScreen";
import { Spinner } from "../../components/Spinner";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { resetTo, useParam } from "../../lib/navigation";
import { invitePath, PATHS } from "../../lib/paths";
import { rememberDestination } from "../../session/destination";
import { isLocked } from "../../session/lock";
import { lockedPath } from "../../session/nav";
import { ConfirmCompany } from "./ConfirmCompany";
import { InvitedCompany } from "./InvitedCompany";
import { InviteResult, leaveInvitation, type Outcome } from "./InviteResult";
import { withLiveToken } from "./letterCode";

interface OpenInvitation {
  token: string;
  invitation: InviteGroupView;
  /** The signed-in account. */
  me?: MeView;
}

const isOpen = ({ state }: InviteItem): boolean => state === "pending" || state === "locked";
const isSignedIn = (): boolean => IS_DESIGN || !isLocked();

/** Resolves null if the app has to be unlocked first. The invitation opens again afterwards. */
async function load(token: string): Promise<OpenInvitation | null> {
  const gate = isSignedIn() ? null : await lockedPath();
  if (!gate) {
    const invitation = await withLiveToken(token, resolveInvite);
    return { token, invitation, me: isSignedIn() ? await getMe() : undefined };
  }
  rememberDestination(invitePath(token));
  resetTo(gate);
  return null;
}

function NeedsAccount({ token, invitation: { kind, items } }: OpenInvitation) {
  const t = useT();
  function leaveFor(path: string): void {
    rememberDestination(invitePath(token));
    router.push(path);
  }
  const actions = (
    <>
      <Button
        label={t("auth.createAccount")}
        onPress={() => leaveFor(`${PATHS.createAccount}?token=${encodeURIComponent(token)}`)}
      />
      <Button variant="soft" label={t("auth.haveAccount")} onPress={() => leaveFor(PATHS.login)} />
    </>
  );
  return (
    <FormScreen title={t("auth.invitation")} onBack={leaveInvitation} actions={actions}>
      {items.filter(isOpen).map((item) => (
        <InvitedCompany key={item.inviteId} kind={kind} item={item} />
      ))}
      <AppText color="text2">{t("auth.inviteNeedsAccount")}</AppText>
    </FormScreen>
  );
}

/** Why nothing is left to confirm. After a lost answer, the company may be among the account's own already. */
function endOf({ me, invitation: { kind, items } }: OpenInvitation): Outcome {
  if (items.some(({ state }) => state === "pending_admin")) return "pending";
  const own = me?.links.find(
    (link) =>
      link.kind === kind &&
      link.status === "active" &&
      items.some(({ companyName }) => companyName === link.company.name),
  );
  return own ? { id: own.linkId, kind, role: own.role ?? undefined } : "invalid";
}

/** One company at a time, the locked ones last. */
function Companies(opened: OpenInvitation) {
  const {
    token,
    me,
    invitation: { kind, items },
  } = opened;
  const [position, setPosition] = useState(0);
  const [outcome, setOutcome] = useState<Outcome | null>(null);
  const queue = ["pending", "locked"].flatMap((state) =>
    items.filter((item) => item.state === state),
  );
  const item = queue[position];

  function next(): void {
    setPosition(position + 1);
    setOutcome(null);
  }

  if (!item) return <InviteResult outcome={endOf(opened)} />;
  if (outcome)
    return (
      <InviteResult outcome={outcome} onNext={position + 1 < queue.length ? next : undefined} />
    );
  return (
    <ConfirmCompany
      key={item.inviteId}
      token={token}
      email={me?.account.email ?? ""}
      kind={kind}
      item={item}
      onOutcome={setOutcome}
    />
  );
}

function Invitation({ token, onRetry }: { token: string; onRetry: () => void }) {
  const t = useT();
  const [opened, setOpened] = useState<OpenInvitation | null>(null);
  const [failure, setFailure] = useState<unknown>(null);
  useEffect(() => void load(token).then(setOpened, setFailure), [token]);

  if (errorOf(failure).status === 404) return <InviteResult outcome="invalid" />;
  if (!opened) {
    return (
      <FormScreen title={t("auth.invitation")} onBack={leaveInvitation}>
        {failure ? <ErrorState message={errorText(failure, t)} onRetry={onRetry} /> : <Spinner />}
      </FormScreen>
    );
  }
  const Step = isSignedIn() || !opened.invitation.items.some(isOpen) ? Companies : NeedsAccount;
  return <Step {...opened} />;
}

export function InvitationScreen() {
  const token = useParam("token");
  const [tries, setTries] = useState(0);
  return <Invitation key={`${token}:${tries}`} token={token} onRetry={() => setTries(tries + 1)} />;
}
