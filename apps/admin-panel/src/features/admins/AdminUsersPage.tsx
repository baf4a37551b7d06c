import type { AdminView } from "@quorvex/contracts/api/admin/shared";
import { Avatar } from "@quorvex/ui/Avatar";
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { Menu, MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { type Column, Table } from "@quorvex/ui/Table";
import { Ban, CircleCheck, KeyRound, Lock, Pencil, Plus, Trash2 } from "lucide-react";
import { viewOf } from "../../shared/api/failure.ts";
import { formatDate, formatDateTime } from "../../shared/formats.ts";
import { useAdmin } from "../../shared/state/hooks.ts";
import { useGetAdminsQuery } from "./adminsApi.ts";
import { type AdminActions, useAdminActions } from "./useAdminActions.tsx";

function Person({ admin }: { admin: AdminView }) {
  const isMe = useAdmin()?._id === admin._id;
  return (
    <div className="flex items-center gap-3">
      <Avatar name={admin.name} />
      <div>
        <p className="font-medium">
          {admin.name} {isMe && <span className="font-normal text-muted">(you)</span>}
        </p>
        <p className="text-xs text-muted">{admin.email}</p>
      </div>
    </div>
  );
}

function statusOf({ status, lockedUntil }: AdminView) {
  return (
    <div className="flex gap-1.5">
      <Badge dot tone={status === "active" ? "success" : "neutral"}>
        {status}
      </Badge>
      {lockedUntil && new Date(lockedUntil) > new Date() && (
        <Badge tone="warning" icon={Lock}>
          locked
        </Badge>
      )}
    </div>
  );
}

function RowMenu({ admin, actions }: { admin: AdminView; actions: AdminActions }) {
  return (
    <Menu label={`Actions for ${admin.email}`}>
      <MenuItem icon={Pencil} onClick={() => actions.edit(admin)}>
        Edit name or role
      </MenuItem>
      <MenuItem icon={KeyRound} onClick={() => actions.resetPassword(admin)}>
        Reset password
      </MenuItem>
      {admin.status === "active" ? (
        <MenuItem icon={Ban} onClick={() => actions.disable(admin)}>
          Disable
        </MenuItem>
      ) : (
        <MenuItem icon={CircleCheck} onClick={() => actions.enable(admin)}>
          Enable
        </MenuItem>
      )}
      <MenuSeparator />
      <MenuItem danger icon={Trash2} onClick={() => actions.remove(admin)}>
        Delete
      </MenuItem>
    </Menu>
  );
}

function columns(actions: AdminActions): Column<AdminView>[] {
  return [
    { key: "person", header: "Administrator", cell: (admin) => <Person admin={admin} /> },
    { key: "role", header: "Role", cell: ({ role }) => <Badge>{role}</Badge> },
    { key: "status", header: "Status", cell: statusOf },
    {
      key: "lastLogin",
      header: "Last login",
      cell: ({ lastLoginAt }) => (lastLoginAt ? formatDateTime(lastLoginAt) : "Never"),
    },
    { key: "created", header: "Created", cell: ({ createdAt }) => formatDate(createdAt) },
    {
      key: "actions",
      header: "Actions",
      hideHeader: true,
      align: "right",
      cell: (admin) => <RowMenu admin={admin} actions={actions} />,
    },
  ];
}

export default function AdminUsersPage() {
  const admins = useGetAdminsQuery(undefined, { refetchOnMountOrArgChange: true });
  const actions = useAdminActions();

  return (
    <Page>
      <PageHeader
        title="Admin Users"
        description="The people who can sign in to this panel."
        actions={
          <Button variant="primary" icon={Plus} onClick={actions.create}>
            New administrator
          </Button>
        }
      />
      {actions.messageLine}
      <Card flush>
        <DataView {...viewOf(admins)}>
          {(rows) => (
            <Table
              label="Administrators"
              rows={rows}
              rowKey={({ _id }) => _id}
              columns={columns(actions)}
            />
          )}
        </DataView>
      </Card>
      {actions.dialogs}
    </Page>
  );
}
