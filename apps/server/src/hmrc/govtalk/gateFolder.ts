/** The private temporary folder of one validation. */
import { inPrivateFolder, sweepPrivateFolders } from "../../platform/privateFolder.ts";

const PREFIX = { FPS: "fpsgate-", EPS: "epsgate-", validator: "rtival-" };

export function inGateFolder<T>(
  kind: keyof typeof PREFIX,
  work: (folder: string) => Promise<T>,
): Promise<T> {
  return inPrivateFolder(work, PREFIX[kind]);
}

/** Call at startup. */
export function sweepGateFolders(): Promise<void> {
  return sweepPrivateFolders(Object.values(PREFIX));
}
