/** `/files`. The fixed paths come before those with an id. */
import { filesApi } from "@quorvex/contracts/api/files";
import { featureRouter } from "../../platform/requests/routes.ts";
import { confirmUpload } from "./confirmUpload.ts";
import { moveFile, rename, setClientVisibility, softDelete } from "./fileChanges.ts";
import { download, get, list, storageStats } from "./fileReads.ts";
import { share, unshare } from "./fileShares.ts";
import { presignUpload } from "./presignUpload.ts";

/**
 * Each call below ties a contract, which types the handler's request and answer, to its handler.
 */
export const fileRoutes = featureRouter("/files");
fileRoutes.serve(filesApi.presignUpload, presignUpload);
fileRoutes.serve(filesApi.confirmUpload, confirmUpload);
// Registered after the route with an id, "storage-stats" could be taken for a file's id.
fileRoutes.serve(filesApi.storageStats, storageStats);
fileRoutes.serve(filesApi.list, list);
fileRoutes.serve(filesApi.get, get);
fileRoutes.serve(filesApi.download, download);
fileRoutes.serve(filesApi.rename, rename);
// The record survives a removal with its deletion mark, which lets a second request answer that it
// is already deleted.
fileRoutes.serve(filesApi.remove, softDelete);
fileRoutes.serve(filesApi.share, share);
fileRoutes.serve(filesApi.unshare, unshare);
fileRoutes.serve(filesApi.setClientVisibility, setClientVisibility);
fileRoutes.serve(filesApi.move, moveFile);
