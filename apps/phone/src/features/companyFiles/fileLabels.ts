import type { CompanyFile } from "@quorvex/contracts/api/mobile/employerViews";

const KB = 1024;
const MB = KB * KB;

export function sizeLabel(bytes = 0): string {
  if (bytes < KB) return `${bytes} B`;
  return bytes < MB ? `${Math.round(bytes / KB)} KB` : `${(bytes / MB).toFixed(1)} MB`;
}

/** A letter has no size: it is printed when somebody opens it. */
export const fileLine = ({ extension, mime, size, officeName }: CompanyFile): string =>
  [extension.toUpperCase() || mime, size > 0 && sizeLabel(size), officeName]
    .filter(Boolean)
    .join(" · ");

export function sourceBadge({ source }: CompanyFile, isViewer: boolean) {
  if (source === "system") return ["neutral", "employer.fileSourceSystem"] as const;
  if (source !== "you") return ["blue", "employer.fileSourceAccountant"] as const;
  return ["green", isViewer ? "employer.fileSourceCompany" : "employer.fileSourceYou"] as const;
}
