import { Pencil } from "lucide-react";
import { useState } from "react";
import { Avatar } from "../../src/Avatar.tsx";
import { Card } from "../../src/Card.tsx";
import { Menu, MenuItem } from "../../src/Menu.tsx";
import { type Column, Table } from "../../src/Table.tsx";
import { SearchInput } from "../../src/TextInput.tsx";
import { toast } from "../../src/toast.ts";
import { Tooltip } from "../../src/Tooltip.tsx";
import { VirtualList } from "../../src/VirtualList.tsx";

const ROWS = Array.from({ length: 2000 }, (_, n) => ({ name: `Person ${n + 1}`, pay: 1500 + n }));
type Row = (typeof ROWS)[number];
const nameOf = (row: Row) => row.name;

const COLUMNS: Column<Row>[] = [
  {
    key: "name",
    header: "Name",
    sortBy: nameOf,
    footer: "Total",
    cell: (row) => (
      <span className="flex items-center gap-2 font-medium">
        <Avatar name={row.name} size="sm" /> {row.name} <Tooltip content="Paid monthly" />
      </span>
    ),
  },
  {
    key: "pay",
    header: "Pay",
    align: "right",
    sortBy: (row) => row.pay,
    footer: "£4,999,000.00",
    cell: (row) => `£${row.pay.toLocaleString("en-GB")}.00`,
  },
  {
    key: "actions",
    header: "Actions",
    hideHeader: true,
    align: "right",
    width: 60,
    cell: (row) => (
      <Menu label={`Actions for ${row.name}`}>
        <MenuItem icon={Pencil} onClick={() => toast.info(`Renamed ${row.name}`)}>
          Rename
        </MenuItem>
      </Menu>
    ),
  },
];

export function Tables() {
  const [keys, setKeys] = useState(new Set(["Person 2"]));
  const [search, setSearch] = useState("");
  const table = { rowKey: nameOf, columns: COLUMNS };
  return (
    <div className="grid grid-cols-[3fr_2fr_1fr] items-start gap-5">
      <Card
        flush
        title={`${keys.size} selected`}
        actions={<SearchInput label="Search" size="sm" value={search} onChange={setSearch} />}
      >
        <Table
          {...table}
          label="Paged"
          rows={ROWS.filter(({ name }) => name.includes(search))}
          pageSize={4}
          selection={{ keys, onChange: setKeys, nameOf }}
          onRowClick={(row) => toast.info(`Opened ${row.name}`)}
        />
      </Card>
      <Card flush>
        <Table {...table} label="Virtual" rows={ROWS} virtual maxHeight={360} />
      </Card>
      <Card flush>
        <VirtualList label="List" items={ROWS} itemKey={nameOf} className="h-90">
          {(row) => <p className="border-b px-5 py-3">{row.name}</p>}
        </VirtualList>
      </Card>
    </div>
  );
}
