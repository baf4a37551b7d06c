/** Tells public IP addresses from those of our own network and other special ranges. */
import { BlockList, isIPv4, isIPv6 } from "node:net";

function blockList(family: "ipv4" | "ipv6", ranges: readonly string[]) {
  const list = new BlockList();
  for (const range of ranges) {
    const [base = "", prefix] = range.split("/");
    list.addSubnet(base, Number(prefix), family);
  }
  return (address: string): boolean => list.check(address, family);
}

const V4_BLOCKS = [
  "0.0.0.0/8",
  "10.0.0.0/8",
  "100.64.0.0/10",
  "127.0.0.0/8",
  "169.254.0.0/16",
  "172.16.0.0/12",
  "192.0.0.0/24",
  "192.0.2.0/24",
  "192.88.99.0/24",
  "192.168.0.0/16",
  "198.18.0.0/15",
  "198.51.100.0/24",
  "203.0.113.0/24",
  "224.0.0.0/4",
  "240.0.0.0/4",
];

const V6_BLOCKS = [
  "::/96", // unspecified, loopback and IPv4-compatible
  "64:ff9b:1::/48", // local-use NAT64
  "fc00::/7", // unique local
  "fe80::/10", // link local
  "fec0::/10", // site local
  "ff00::/8", // multicast
  "2001:db8::/32", // documentation
];

/** The IPv6 forms that carry an IPv4 address: each block, rewritten into each of them. */
function embeddedInV6(block: string): string[] {
  const [base = "", length] = block.split("/");
  const prefix = Number(length);
  const hex = Buffer.from(base.split(".").map(Number)).toString("hex");
  const groups = `${hex.slice(0, 4)}:${hex.slice(4)}`;
  return [
    `::ffff:${groups}/${96 + prefix}`, // IPv4-mapped
    `64:ff9b::${groups}/${96 + prefix}`, // NAT64
    `::ffff:0:${groups}/${96 + prefix}`, // SIIT
    `2002:${groups}::/${16 + prefix}`, // 6to4
  ];
}

const isPrivateV4 = blockList("ipv4", V4_BLOCKS);
const isPrivateV6 = blockList("ipv6", [...V6_BLOCKS, ...V4_BLOCKS.flatMap(embeddedInV6)]);

/** Also true for text that is no IP address. */
export function isPrivateAddress(address: string): boolean {
  if (isIPv4(address)) return isPrivateV4(address);
  const [withoutZone = ""] = address.split("%");
  return !isIPv6(withoutZone) || isPrivateV6(withoutZone);
}
