import { splitList } from './splitList';

/** An attribute from a text of a table, which has the form "key_per10000_flat_kind". */
export interface Prop {
  key: string;
  /** Relative bonus in ten-thousandths: 500 means five per cent. */
  share: number;
  flat: number;
  /** The heroes or troops that the attribute helps, see `attributeScope`. */
  kind: string | undefined;
}

export function readProps(text: unknown): Prop[] {
  return splitList(text).map((entry) => {
    const [key, share, flat, kind] = entry.split('_');
    return { key, share: Number(share) || 0, flat: Number(flat) || 0, kind };
  });
}

/** Adds up the entries that have the same key and kind. */
export function sumProps(props: readonly Prop[]): Prop[] {
  const sums = new Map<string, Prop>();
  for (const prop of props) {
    const key = `${prop.key}_${prop.kind}`;
    const sum = sums.get(key);
    if (!sum) sums.set(key, { ...prop });
    else {
      sum.share += prop.share;
      sum.flat += prop.flat;
    }
  }
  return [...sums.values()];
}
