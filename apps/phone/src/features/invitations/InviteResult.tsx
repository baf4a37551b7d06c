import type { LinkView } from "@quorvex/contracts/phoneAccess";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { FormScreen } from "../../components/FormScreen";
import { useMe } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { goBack, resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { rememberDestination } from "../../session/destination";
import { isLocked } from "../../session/lock";
import { switchTo } from "../../session/nav";

type NewLink = Pick<LinkView, "id" | "kind" | "role">;

/** The new link, or why there is none to open. */
export type Outcome = NewLink | "invalid" | "taken" | "pending";

const WITHOUT_LINK = {
  invalid: {
    icon: "x",
    tone: "rose",
    title: "auth.resultInvalidTitle",
    text: "auth.resultInvalidBody",
  },
  taken: {
    icon: "alert",
    tone: "amber",
    title: "auth.resultTakenTitle",
    text: "auth.resultTakenBody",
  },
  pending: {
    icon: "clock",
    tone: "amber",
    title: "auth.resultPendingTitle",
    text: "auth.resultPendingBody",
  },
} as const;

export const leaveInvitation = (): void => goBack(isLocked() ? PATHS.login : PATHS.companies);

function addedText({ kind, role }: NewLink) {
  if (kind === "employee") return "auth.employeeAddedBody";
  return role === "viewer" ? "auth.viewerAddedBody" : "auth.ownerAddedBody";
}

/** The company opens without an authenticator too, so an Owner is offered its set-up here. */
function AuthenticatorButton({ link }: { link: NewLink }) {
  const t = useT();
  if (useMe().data?.account.mfaEnabled !== false) return null;
  function setUp(): void {
    rememberDestination(PATHS.totpSetup);
    switchTo(link.kind, link.id);
  }
  return <Button variant="soft" label={t("profile.totpTurnOn")} onPress={setUp} />;
}

/** `onNext` is given while the invitation has another company to confirm. */
export function InviteResult({ outcome, onNext }: { outcome: Outcome; onNext?: () => void }) {
  const t = useT();
  const next = onNext && <Button label={t("auth.nextCompany")} onPress={onNext} />;
  const variant = onNext ? "soft" : "primary";
  if (typeof outcome === "object") {
    return (
      <FormScreen title={t("auth.invitation")}>
        <EmptyState
          icon="check"
          tone="green"
          title={t("auth.companyAdded")}
          text={t(addedText(outcome))}
        />
        {next}
        <Button
          variant={variant}
          label={t(outcome.kind === "employee" ? "auth.openPayslips" : "auth.openCompany")}
          onPress={() => switchTo(outcome.kind, outcome.id)}
        />
        {outcome.role === "owner" && !onNext && <AuthenticatorButton link={outcome} />}
      </FormScreen>
    );
  }
  const { title, text, ...look } = WITHOUT_LINK[outcome];
  return (
    <FormScreen title={t("auth.invitation")} onBack={leaveInvitation}>
      <EmptyState {...look} title={t(title)} text={t(text)} />
      {next}
      {isLocked() ? (
        <Button
          variant={variant}
          label={t("auth.backToSignIn")}
          onPress={() => resetTo(PATHS.login)}
        />
      ) : (
        <Button
          variant={variant}
          label={t("auth.backToCompanies")}
          onPress={() => resetTo(PATHS.companies)}
        />
      )}
    </FormScreen>
  );
}
