import { errorOf } from "../api/apiError";
import { useT } from "../i18n/language";
import { errorText } from "../lib/errorText";
import { EmptyState } from "./EmptyState";
import { ErrorState, type ErrorStateProps } from "./ErrorState";

/** The failure of a query that needs a permission. A missing permission gets no Retry, which could never succeed. */
export function QueryError({ error, ...failure }: ErrorStateProps & { error: unknown }) {
  const t = useT();
  const { status, code } = errorOf(error);
  // The person left the code screen without a code. Retry opens it again.
  if (code === "MOBILE_MFA_REQUIRED")
    return <ErrorState message={errorText(error, t)} onRetry={failure.onRetry} />;
  if (status !== 403) return <ErrorState {...failure} />;
  return (
    <EmptyState
      icon="lock"
      tone="rose"
      title={t("common.noAccessTitle")}
      text={t("common.noAccessBody")}
    />
  );
}
