/** `./dev bench`: the figures that we watch. */
export async function runBenchmarks(): Promise<void> {
  console.log("Nothing is measured yet.");
}
