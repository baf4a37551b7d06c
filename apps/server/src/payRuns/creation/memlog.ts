import mongoose from "mongoose";
let on = false;
let log: string[] = [];
const started = new Map<number, { name: string; coll: string; size: string }>();
export function mem(tag: string): void {
  if (!on) {
    on = true;
    const client = mongoose.connection.getClient();
    client.on("commandStarted", (e) => {
      const c = e.command as Record<string, unknown>;
      const keys = JSON.stringify(Object.keys((c["filter"] ?? (c["updates"] as { q: object }[] | undefined)?.[0]?.q ?? {}) as object));
      started.set(e.requestId, { name: e.commandName, coll: String(c[e.commandName]), size: keys });
    });
    client.on("commandSucceeded", (e) => {
      const s = started.get(e.requestId);
      if (s && e.duration > 4) log.push(`   ${e.duration} ms ${s.name} ${s.coll} ${s.size}`);
    });
  }
  const m = process.memoryUsage();
  console.log(log.join("\n"));
  log = [];
  console.log(`[mem] ${Math.round(performance.now())} ${tag} rss ${Math.round(m.rss / 1e6)} heapUsed ${Math.round(m.heapUsed / 1e6)} heapTotal ${Math.round(m.heapTotal / 1e6)} ext ${Math.round(m.external / 1e6)}`);
}
