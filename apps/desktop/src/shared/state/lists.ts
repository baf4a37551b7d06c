/** Changes to a list of records inside a reducer. */

interface Identified {
  _id: string;
}

export function findById<Item extends Identified>(items: Item[], id: string): Item | undefined {
  return items.find(({ _id }) => _id === id);
}

/** Returns false, and adds nothing, if the list doesn't hold the record. */
export function replaceById<Item extends Identified>(items: Item[], item: Item): boolean {
  const index = items.findIndex(({ _id }) => _id === item._id);
  if (index >= 0) items[index] = item;
  return index >= 0;
}

/** Puts a new record first. A list that was reloaded meanwhile may already hold it. */
export function upsert<Item extends Identified>(items: Item[], item: Item): void {
  if (!replaceById(items, item)) items.unshift(item);
}

export function withoutId<Item extends Identified>(items: Item[], id: string): Item[] {
  return items.filter(({ _id }) => _id !== id);
}

/** The argument of a removal: an id, or an id with the reason for the audit log. */
export type Removal = string | { id: string; reason?: string };

/** The body of a removal action. It gives the id. */
export function removeWith(remove: (id: string, reason?: string) => Promise<unknown>) {
  return async (removal: Removal): Promise<string> => {
    const { id, reason } =
      typeof removal === "string" ? { id: removal, reason: undefined } : removal;
    await remove(id, reason);
    return id;
  };
}

/** The `data` of the usual envelope. */
export async function dataOf<Data>(answer: Promise<{ data: Data }>): Promise<Data> {
  return (await answer).data;
}

/**
 * The record that a create has answered. If an earlier send of the same form had arrived already, it holds what was
 * sent then, so what the form holds now is saved to it.
 */
export async function dataOfCreate<Data extends Identified>(
  answer: Promise<{ data: Data; isRepeat?: true }>,
  correct: (id: string) => Promise<{ data: Data }>,
): Promise<Data> {
  const { data, isRepeat } = await answer;
  return isRepeat ? dataOf(correct(data._id)) : data;
}

interface Subject<Company, Employee> {
  company?: Company | null;
  employee?: Employee | null;
}

/** Some writes answer with bare ids for the company and the employee. The names that were known stay. */
export function withExpandedSubject<Company extends object, Employee extends object>(
  { company, employee }: Subject<NoInfer<Company> | string, NoInfer<Employee> | string>,
  known: Subject<Company, Employee> | undefined,
) {
  return {
    company: (typeof company === "string" ? known?.company : company) ?? null,
    employee: (typeof employee === "string" ? known?.employee : employee) ?? null,
  };
}
