export interface Options {
  port?: number;
  dir?: string;
  auth?: boolean;
  ttlMs?: number;
}
export interface RunningServer {
  port: number;
  uri: string;
  close(): Promise<void>;
}
/** Starts a document database; without `dir` it lives in memory. */
export function start(options?: Options): Promise<RunningServer>;
