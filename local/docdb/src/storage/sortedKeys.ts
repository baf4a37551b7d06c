/** How many keys a block begins with, and at how many it is split in two. */
const BLOCK = 512;
const FULL_BLOCK = 1024;

/** Texts in ascending order, in blocks, so that adding one moves only a few hundred others. */
export class SortedKeys {
  private readonly blocks: string[][] = [];

  constructor(keys: Iterable<string>) {
    const sorted = [...keys].toSorted((a, b) => (a < b ? -1 : 1));
    for (let i = 0; i < sorted.length; i += BLOCK) this.blocks.push(sorted.slice(i, i + BLOCK));
  }

  add(key: string): void {
    const place = this.blockFor(key);
    const block = this.blocks[place];
    if (!block) {
      this.blocks.push([key]);
      return;
    }
    block.splice(firstNotBefore(block, key), 0, key);
    if (block.length > FULL_BLOCK) this.blocks.splice(place + 1, 0, block.splice(BLOCK));
  }

  delete(key: string): void {
    const place = this.blockFor(key);
    const block = this.blocks[place];
    if (!block) return;
    const i = firstNotBefore(block, key);
    if (block[i] !== key) return;
    block.splice(i, 1);
    if (block.length === 0) this.blocks.splice(place, 1);
  }

  /** The keys from `from` (inclusive) to `until` (exclusive). */
  *ascending(from: string, until: string): Generator<string> {
    let place = this.blockFor(from);
    let i = firstNotBefore(this.blocks[place] ?? [], from);
    for (; place < this.blocks.length; place++, i = 0) {
      for (let key = this.blocks[place]?.[i]; key !== undefined; key = this.blocks[place]?.[++i]) {
        if (key >= until) return;
        yield key;
      }
    }
  }

  /** The same range as `ascending`, in reverse order. */
  *descending(from: string, until: string): Generator<string> {
    let place = this.blockFor(until);
    let i = firstNotBefore(this.blocks[place] ?? [], until) - 1;
    for (; place >= 0; place--, i = (this.blocks[place]?.length ?? 0) - 1) {
      for (let key = this.blocks[place]?.[i]; key !== undefined; key = this.blocks[place]?.[--i]) {
        if (key < from) return;
        yield key;
      }
    }
  }

  /** The first block whose last key isn't before the given one; the last block if there is none. */
  private blockFor(key: string): number {
    let low = 0;
    let high = Math.max(0, this.blocks.length - 1);
    while (low < high) {
      const middle = (low + high) >> 1;
      if ((this.blocks[middle]?.at(-1) ?? "") < key) low = middle + 1;
      else high = middle;
    }
    return low;
  }
}

function firstNotBefore(block: string[], key: string): number {
  let low = 0;
  let high = block.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((block[middle] ?? "") < key) low = middle + 1;
    else high = middle;
  }
  return low;
}
