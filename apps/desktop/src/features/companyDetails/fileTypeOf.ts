const KINDS = [
  ["pdf", /pdf/u, ["pdf"]],
  ["word", /word/u, ["doc", "docx"]],
  ["excel", /sheet|excel/u, ["xls", "xlsx", "csv"]],
  ["image", /^image\//u, ["png", "jpg", "jpeg", "gif", "webp", "svg"]],
  ["archive", /zip|compress/u, ["zip", "rar", "7z", "tar", "gz"]],
] as const;

export type DocumentKind = (typeof KINDS)[number][0] | "other";

export function fileTypeOf({
  mime = "",
  extension = "",
}: {
  mime?: string;
  extension?: string;
}): DocumentKind {
  const ending = extension.toLowerCase().replace(/^\./u, "");
  const found = KINDS.find(
    ([, pattern, endings]) =>
      pattern.test(mime.toLowerCase()) || endings.some((one) => one === ending),
  );
  return found?.[0] ?? "other";
}
