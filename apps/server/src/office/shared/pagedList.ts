import type { Paging } from "../../platform/requests/paging.ts";

export function pagedList<List>(data: List, { page, limit }: Paging, total: number) {
  const pagination = { page, limit, total, totalPages: Math.ceil(total / limit) };
  return { success: true, data, pagination } as const;
}
