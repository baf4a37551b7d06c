/**
 * The server's own clock and timers, taken when this module loads: a test that fakes the clock of
 * its process must not stop the server that runs inside it.
 */
export const { setImmediate, setTimeout, setInterval, clearInterval } = globalThis;

export const now = Date.now.bind(Date);
