import { documentsApi, libraryFoldersApi } from "@quorvex/contracts/api/documents";
import { featureRouter } from "../../platform/requests/routes.ts";
import * as documents from "./documentController.ts";
import * as sharing from "./documentSharing.ts";
import * as folders from "./folderController.ts";

export const documentRoutes = featureRouter("/documents");
documentRoutes.serve(documentsApi.sender, documents.getSender);
documentRoutes.serve(documentsApi.list, documents.listDocuments);
documentRoutes.serve(documentsApi.get, documents.getDocument);
documentRoutes.serve(documentsApi.create, documents.createDocument);
documentRoutes.serve(documentsApi.update, documents.updateDocument);
documentRoutes.serve(documentsApi.remove, documents.deleteDocument);
documentRoutes.serve(documentsApi.clone, documents.cloneDocument);
documentRoutes.serve(documentsApi.share, sharing.shareDocument);
documentRoutes.serve(documentsApi.unshare, sharing.unshareDocument);
documentRoutes.serve(documentsApi.moveToFolder, sharing.moveDocumentToFolder);
documentRoutes.serve(documentsApi.setClientVisibility, sharing.setClientVisibility);

export const libraryFolderRoutes = featureRouter("/folders");
libraryFolderRoutes.serve(libraryFoldersApi.list, folders.listFolders);
libraryFolderRoutes.serve(libraryFoldersApi.get, folders.getFolder);
libraryFolderRoutes.serve(libraryFoldersApi.create, folders.createFolder);
libraryFolderRoutes.serve(libraryFoldersApi.update, folders.updateFolder);
libraryFolderRoutes.serve(libraryFoldersApi.remove, folders.deleteFolder);
libraryFolderRoutes.serve(libraryFoldersApi.share, folders.shareFolder);
libraryFolderRoutes.serve(libraryFoldersApi.unshare, folders.unshareFolder);
