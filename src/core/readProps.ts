import { splitList } from './splitList';

/** One attribute of a table: "key_per10000_flat_kind". */
export interface Prop {
  key: string;
  /** In ten-thousandths. */
  share: number;
  flat: number;
  /** Whom it helps. */
  kind: string | undefined;
}

export function readProps(text: unknown): Prop[] {
  return splitList(text).map((entry) => {
    const [key, share, flat, kind] = entry.split('_');
    return { key, share: Number(share) || 0, flat: Number(flat) || 0, kind };
  });
}
