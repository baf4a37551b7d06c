/** A set of listeners. `add` returns the function that removes exactly that registration. */
export function createListeners<Args extends unknown[] = []>() {
  const registrations = new Set<{ listener: (...args: Args) => void }>();
  return {
    add: (listener: (...args: Args) => void): (() => void) => {
      const registration = { listener };
      registrations.add(registration);
      return () => void registrations.delete(registration);
    },
    emit: (...args: Args): void => {
      for (const { listener } of Array.from(registrations)) listener(...args);
    },
  };
}
