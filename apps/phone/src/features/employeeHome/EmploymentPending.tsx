import { ErrorState } from "../../components/ErrorState";
import { Spinner } from "../../components/Spinner";
import { useEmployment } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
import { NoLinkState } from "../companies/NoLinkState";

/** Stands in for an employee screen's data: the account or the screen's query is loading or has failed. */
export function EmploymentPending({ error, onRetry }: { error: unknown; onRetry: () => unknown }) {
  const t = useT();
  const account = useEmployment();
  if (account.me && !account.link) return <NoLinkState home="employee" me={account.me} />;
  const failure = account.error ?? error;
  if (!failure) return <Spinner />;
  const retry = account.error ? account.refetch : onRetry;
  return <ErrorState message={errorText(failure, t)} onRetry={() => void retry()} />;
}
