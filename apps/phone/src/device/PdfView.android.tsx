import Pdf from "react-native-pdf";
import type { PdfViewProps } from "./PdfView";

/** Android's web view shows no PDF. Links in the document do nothing. */
export function PdfView({ uri, onError }: PdfViewProps) {
  return <Pdf source={{ uri }} fitPolicy={0} onError={onError} style={{ flex: 1 }} />;
}
