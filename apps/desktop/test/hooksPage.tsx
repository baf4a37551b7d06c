/** A page for hooks.browser.test.ts. Its requests stay open until the test settles them. */
import { useState } from "react";
import { createRoot } from "react-dom/client";
import { ApiError } from "../src/shared/api/failure.ts";
import { uploadToR2 } from "../src/shared/api/uploadToR2.ts";
import { useAction } from "../src/shared/hooks/useAction.ts";
import { useLoad } from "../src/shared/hooks/useLoad.ts";

/**
 * The page adds to this list and the test settles its entries, in whatever order it likes. Entries
 * are never removed, so an index is the order in which requests were made, and the length counts
 * them all.
 */
const requests: { name: string; settle: (rows: string[] | null) => void }[] = [];

/** Null makes it fail. */
function request(name: string): Promise<string[]> {
  return new Promise((resolve, reject) => {
    const failure = new ApiError({ statusCode: 500, code: "BROKEN", message: "" });
    // An empty array is truthy, so it succeeds with no rows; only null rejects. Settling the same
    // request again has no effect.
    requests.push({ name, settle: (rows) => (rows ? resolve(rows) : reject(failure)) });
  });
}

function Page() {
  const [company, setCompany] = useState("A");
  const [page, setPage] = useState(1);
  // The request's name tells which state asked for it: "A1" at first, "A2" after Next page. A
  // change of company is a dependency, while the page number is passed as the view.
  const rows = useLoad(() => request(`${company}${page}`), [company], { view: page });
  const save = useAction(() => request("save"), { onError: "inline" });
  function saveTwice(): void {
    // Both calls happen in one click, before React renders again, so the second can't rely on a
    // pending state that has been drawn. The "save" entries in `requests` show how many got
    // through.
    save.run();
    save.run();
  }
  // Parts that are empty or false are dropped, and rows are joined by commas.
  const shown = [rows.status, rows.data?.join(), rows.isFetching && "fetching", rows.error?.code];
  return (
    <>
      <output aria-label="rows">{shown.filter(Boolean).join(" ")}</output>
      <output aria-label="action">{save.pending ? "pending" : (save.error?.code ?? "idle")}</output>
      <button onClick={() => setCompany("B")}>Company B</button>
      <button onClick={() => setPage(page + 1)}>Next page</button>
      <button onClick={rows.reload}>Reload</button>
      <button onClick={() => rows.setData(() => ["written"])}>Write</button>
      <button onClick={saveTwice}>Save twice</button>
    </>
  );
}

export interface HooksPage {
  requests: typeof requests;
  uploadToR2: typeof uploadToR2;
}

// Runs before the first render, so the test has the same array that the page's first request goes
// into.
Object.assign(window, { requests, uploadToR2 } satisfies HooksPage);
createRoot(document.body.appendChild(document.createElement("div"))).render(<Page />);
