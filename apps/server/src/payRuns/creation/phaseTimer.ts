/** Times the phases of creating a run. Logged for every run. */
const PHASES = ["database", "calculation", "FPS check"] as const;
type Phase = (typeof PHASES)[number];

export class PhaseTimer {
  readonly #msOf = new Map<Phase, number>();
  #since = performance.now();

  /** Adds the time since the last call to this phase. */
  end(phase: Phase): void {
    const now = performance.now();
    this.#msOf.set(phase, (this.#msOf.get(phase) ?? 0) + now - this.#since);
    this.#since = now;
  }

  /** "database 812 ms, calculation 145 ms, FPS check 1630 ms". */
  toString(): string {
    return PHASES.map((phase) => `${phase} ${Math.round(this.#msOf.get(phase) ?? 0)} ms`).join(
      ", ",
    );
  }
}
