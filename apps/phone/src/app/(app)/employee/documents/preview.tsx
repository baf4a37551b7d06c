export { DocumentPreviewScreen as default } from "../../../../features/documents/DocumentPreviewScreen";
