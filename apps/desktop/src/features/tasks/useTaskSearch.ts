/*
 * Filters a task list by typed text in two ways at once. Each task is matched locally against the
 * text it carries, and when at least one description was cut short, the server is asked as well
 * and its ids are added to the local matches. Typing therefore filters at once, while server
 * results join only after the text has settled.
 */
import type { TaskView } from "@quorvex/contracts/task";
import { CUT_MARK } from "@quorvex/contracts/workspace";
import { containsText } from "@quorvex/rules/text/search";
import { tasksAPI } from "../../shared/api/services/workspace.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useSettled } from "../../shared/hooks/useSettled.ts";

const MOST_FOUND = 500;

function matchesSearch(
  { title, description, tags, company, assignee }: TaskView,
  search: string,
): boolean {
  // A missing company or assignee joins as an empty string, and the line breaks keep the end of
  // one field from running into the start of the next.
  const text = [title, description, ...tags, company?.companyName, assignee?.userName].join("\n");
  return containsText(text, search);
}

async function findOnServer(search: string): Promise<ReadonlySet<string>> {
  const { data } = await tasksAPI.list({ search, limit: MOST_FOUND });
  return new Set(data.map(({ _id }) => _id));
}

/** The tasks that match. The list holds only the start of a long description: the server searches the rest. */
export function useTaskSearch(tasks: readonly TaskView[], typed: string): TaskView[] {
  const search = typed.trim();
  const settled = useSettled(search);
  const hasCut = tasks.some(({ description }) => description.endsWith(CUT_MARK));
  // No request is sent while every loaded description is complete or the settled text is empty,
  // since the local match then has all it needs.
  const found = useLoad(() => findOnServer(settled), [settled], {
    enabled: hasCut && settled !== "",
  });
  // While the typed text is ahead of the settled one, the server's ids belong to the older search,
  // so they are left out until both agree.
  const foundIds = settled === search ? found.data : undefined;
  return tasks.filter((task) => matchesSearch(task, search) || foundIds?.has(task._id));
}
