import {
  File,
  FileArchive,
  FileImage,
  FileSpreadsheet,
  FileText,
  FileType,
  type LucideIcon,
} from "lucide-react";

const ICONS: [RegExp, LucideIcon][] = [
  [/pdf/iu, FileText],
  [/word/iu, FileType],
  [/sheet|excel|csv/iu, FileSpreadsheet],
  [/^image\//iu, FileImage],
  [/zip|rar|compressed|archive/iu, FileArchive],
];

export function getFileIcon(mime: string): LucideIcon {
  return ICONS.find(([pattern]) => pattern.test(mime))?.[1] ?? File;
}
