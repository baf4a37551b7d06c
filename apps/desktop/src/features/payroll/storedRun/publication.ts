import type { PublishResult, PublishState } from "@quorvex/contracts/payRunViews";

export type PublishAction = PublishResult["action"];

export function offeredActions({
  mode,
  state,
}: Pick<PublishState, "mode" | "state">): PublishAction[] {
  if (state === "held") return ["publish", "release"];
  if (mode === "manual") return state === "published" ? [] : ["publish"];
  return state === "not_published" ? ["hold"] : [];
}

export function firstPublishedAt({ rows }: Pick<PublishState, "rows">) {
  return rows.find(({ published, publishedAt }) => published && publishedAt)?.publishedAt ?? null;
}
