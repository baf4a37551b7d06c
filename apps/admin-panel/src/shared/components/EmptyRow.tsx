/** What a table shows in place of rows. */
export function EmptyRow({ loading, children }: { loading?: boolean; children: string }) {
  return (
    <p aria-busy={loading} className="px-5 py-8 text-center text-muted">
      {loading ? "Loading…" : children}
    </p>
  );
}
