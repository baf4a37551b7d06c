import type { PdfViewProps } from "./PdfView";

export function PdfView({ uri, title }: PdfViewProps) {
  // eslint-disable-next-line react/iframe-missing-sandbox -- browsers show no PDF in a sandboxed frame
  return <iframe title={title} src={`${uri}#toolbar=0&view=FitH`} style={{ flex: 1, border: 0 }} />;
}
