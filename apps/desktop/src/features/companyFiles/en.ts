/**
 * Holds the English texts of the company files feature, which components ask for by dotted path,
 * such as filesModule.move.done; a renamed key must be renamed in those calls too. Words in braces
 * are filled in by the caller: actionsOf with the name "scan.txt" reads "Actions for scan.txt", so
 * a placeholder has to keep its name. The const assertion keeps the exact keys and strings in the
 * type, and tr.ts is typed from it. The browser tests find buttons, dialogs and messages by their
 * English wording, so a change of words here can call for a change there.
 */
export const en = {
  companyFilesModal: {
    title: "Company files",
    upload: "Upload a file",
    uploading: "Uploading {name}",
    uploadFailed: "Upload failed",
    emptyTitle: "No files here",
    emptyText: "Upload contracts, HMRC letters and anything else that you keep for this company.",
    name: "Name",
    size: "Size",
    uploaded: "Uploaded",
    actions: "Actions",
    actionsOf: "Actions for {name}",
    shared: "Shared",
    deleteTitle: "Delete this file?",
    deleteText: "The file is removed from the company's files.",
    menu: {
      download: "Download",
      sendEmail: "Send by email",
      sendWhatsapp: "Send by WhatsApp",
      share: "Share",
      rename: "Rename",
      move: "Move to folder",
      delete: "Delete"
    }
  },
  linkProtection: {
    revokeMenu: "Revoke links"
  },
  filesModule: {
    rename: {
      title: "Rename file",
      current: "Current name",
      placeholder: "New name",
      extensionLocked: "The extension can't be changed",
      hintWithExt: "The extension stays as it is.",
      hint: "Enter the file's new name.",
      save: "Rename"
    },
    move: {
      title: "Move file",
      hint: "Open the folder that {name} should go into.",
      here: "Move here",
      done: "File moved"
    },
    share: {
      title: "Share file",
      company: "Company",
      employee: "Employee",
      addCompany: "Share with company",
      addEmployee: "Share with employee",
      current: "Shared with",
      nobody: "Not shared with anybody yet.",
      remove: "Stop sharing with {name}",
      types: {
        company: "Company",
        employee: "Employee",
        team: "Team member",
        user: "User"
      }
    }
  },
  folderNav: {
    path: "Folder path",
    root: "All files",
    openFolder: "Open {name}",
    actionsOf: "Actions for folder {name}",
    newFolder: "New folder",
    name: "Folder name",
    rename: "Rename",
    delete: "Delete",
    dropToMove: "Drop a file here to move it",
    deleteTitle: "Delete this folder?",
    deleteText: "Its subfolders are deleted too. The files in all of them are kept and move to the top level."
  }
} as const;
