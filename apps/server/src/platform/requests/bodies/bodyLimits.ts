/** Finds what the body of a request may hold, by its method and path. */
import { type BodyLimit, type Route, USUAL_BODY } from "@quorvex/contracts/api/route";

export type RouteTable = Readonly<Record<string, Readonly<Record<string, Route>>>>;

/** Lower case, as Express compares paths. */
const segmentsOf = (path: string): string[] => path.toLowerCase().split("/").filter(Boolean);

const isParameter = (segment: string): boolean => segment.startsWith(":");

interface Candidate {
  segments: string[];
  limit: BodyLimit;
}

/** A path that no declared route has gets the usual limit. */
export function bodyLimits(table: RouteTable): (method: string, path: string) => BodyLimit {
  const byLength = new Map<string, Candidate[]>();
  const keyOf = (method: string, segments: string[]) => `${method} ${segments.length}`;
  for (const { method, path, body } of Object.values(table).flatMap(Object.values<Route>)) {
    const segments = segmentsOf(path);
    const key = keyOf(method, segments);
    byLength.set(key, [
      ...(byLength.get(key) ?? []),
      { segments, limit: { ...USUAL_BODY, ...body } },
    ]);
  }
  // "/employees/bulk-import" has to be found before "/employees/:id".
  const parameters = ({ segments }: Candidate) => segments.filter(isParameter).length;
  for (const candidates of byLength.values()) {
    candidates.sort((one, other) => parameters(one) - parameters(other));
  }
  return (method, path) => {
    const sent = segmentsOf(path);
    const found = byLength
      .get(keyOf(method, sent))
      ?.find(({ segments }) =>
        segments.every((segment, index) => isParameter(segment) || segment === sent[index]),
      );
    return found?.limit ?? USUAL_BODY;
  };
}
