import { errorOf } from "../api/apiError";
import { useT } from "../i18n/language";
import { EmptyState } from "./EmptyState";
import { ErrorState, type ErrorStateProps } from "./ErrorState";

/** The failure of a query that needs a permission. A 403 gets no Retry, which could never succeed. */
export function QueryError({ error, ...failure }: ErrorStateProps & { error: unknown }) {
  const t = useT();
  if (errorOf(error).status !== 403) return <ErrorState {...failure} />;
  return (
    <EmptyState
      icon="lock"
      tone="rose"
      title={t("common.noAccessTitle")}
      text={t("common.noAccessBody")}
    />
  );
}
