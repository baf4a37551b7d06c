/*
 * Counts function calls with V8's precise coverage, through an inspector session in the same
 * process, and picks the highest count.
 */
import { Session } from "node:inspector/promises";

export interface MostCalled {
  name: string;
  calls: number;
}

/** The function that runs most often during `work`: what a request costs, on any machine. */
export async function mostCalled(work: () => Promise<unknown>): Promise<MostCalled> {
  const session = new Session();
  session.connect();
  await session.post("Profiler.enable");
  await session.post("Profiler.startPreciseCoverage", { callCount: true });
  await work();
  const { result } = await session.post("Profiler.takePreciseCoverage");
  session.disconnect();
  // The first range spans the whole function, so its count is the number of calls.
  const counts = result.flatMap(({ url, functions }) =>
    functions.map(({ functionName, ranges }) => ({
      name: `${functionName} in ${url}`,
      calls: ranges[0]?.count ?? 0,
    })),
  );
  // On a tie the earlier function stays.
  return counts.reduce((most, one) => (one.calls > most.calls ? one : most));
}
