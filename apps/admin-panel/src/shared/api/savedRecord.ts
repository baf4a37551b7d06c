/** Keeps a cached list in step with a record that was just saved. */

interface Saved {
  _id: string;
}

interface Change<Item, Action> {
  dispatch: (action: Action) => unknown;
  queryFulfilled: Promise<{ data: Item }>;
}

/**
 * The `onQueryStarted` of a mutation: puts its answer into the list. Until the list has been read again, Edit would
 * otherwise open the old values, and a second save would bring them back. `toAction` calls `replacedBy`.
 */
export const onSaved =
  <Item extends Saved, Action>(toAction: (saved: Item) => Action) =>
  async (_request: unknown, { dispatch, queryFulfilled }: Change<Item, Action>) => {
    const answer = await queryFulfilled.catch(() => null);
    if (answer) dispatch(toAction(answer.data));
  };

export const replacedBy = (saved: Saved) => (items: Saved[]) => {
  const listed = items.find(({ _id }) => _id === saved._id);
  if (listed) Object.assign(listed, saved);
};
