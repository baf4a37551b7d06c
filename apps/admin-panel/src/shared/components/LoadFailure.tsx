import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { viewOf } from "../api/failure.ts";

/** Says why a query failed, for a page that stays usable without it. Renders nothing otherwise. */
export function LoadFailure({ query }: { query: Parameters<typeof viewOf>[0] }) {
  const { error, onRetry } = viewOf(query);
  if (!error) return null;
  const retry = (
    <Button size="sm" onClick={onRetry}>
      Try again
    </Button>
  );
  return (
    <Banner tone="danger" actions={retry}>
      {error}
    </Banner>
  );
}
