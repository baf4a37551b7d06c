import { errorOf } from "../api/apiError";
import { useT } from "../i18n/language";
import { errorText } from "../lib/errorText";
import { EmptyState } from "./EmptyState";
import { ErrorState, type ErrorStateProps } from "./ErrorState";

/** The failure of a query that needs a permission. A missing permission gets no Retry, which could never succeed. */
export function QueryError({ error, message, onRetry }: ErrorStateProps & { error: unknown }) {
  const t = useT();
  const { status, code } = errorOf(error);
  // The person left the code screen without a code. Retry opens it again.
  const needsCode = code === "MOBILE_MFA_REQUIRED";
  if (needsCode || status !== 403) {
    const text = needsCode ? undefined : message;
    return <ErrorState message={text ?? errorText(error, t)} onRetry={onRetry} />;
  }
  return (
    <EmptyState
      icon="lock"
      tone="rose"
      title={t("common.noAccessTitle")}
      text={t("common.noAccessBody")}
    />
  );
}
