/** Field rules are zod schemas beside their route. A rule without a message says "Invalid value". */
import type { FieldProblem } from "@quorvex/contracts/api/admin/shared";
import { z } from "zod";
import { isRecordId } from "../../platform/database/recordId.ts";
import { ApiError } from "./ApiError.ts";

export function validationFailed(details: readonly FieldProblem[]): ApiError {
  return ApiError.badRequest("Validation failed", "VALIDATION_ERROR", details);
}

/**
 * Returns the normalised input, or throws a 400 with one detail for each failed rule.
 * To check the path and the body together, pass `{ ...req.body, ...req.params }`.
 */
export function validate<Rules extends z.ZodType>(rules: Rules, input: unknown): z.output<Rules> {
  const result = rules.safeParse(input, { error: () => "Invalid value" });
  if (result.success) return result.data;
  // One rule can be several zod checks, such as the type and the length.
  const details = new Map<string, FieldProblem>();
  for (const { path, message } of result.error.issues) {
    const field = path.join(".");
    details.set(`${field} ${message}`, { field, message });
  }
  throw validationFailed([...details.values()]);
}

export const recordId = (message?: string) => z.string(message).refine(isRecordId, message);

export const idParam = z.object({ id: recordId("Invalid id") });

/** A text that is trimmed and then measured. Any other type fails with `notText` alone. */
export function trimmedText(
  notText: string | undefined,
  wrongLength: string,
  max: number,
  min = 1,
) {
  return z.string(notText).pipe(z.string().trim().min(min, wrongLength).max(max, wrongLength));
}
