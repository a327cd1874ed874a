/** Which heroes and troop types a condition admits; the game server keeps these rules too. */

const OWNED: Record<string, 'star' | 'lv' | 'rank'> = { herostar: 'star', herolv: 'lv', heroclass: 'rank' };

export interface Judged {
  /** His row of the table. */
  row: object | undefined;
  grade: number;
  /** How far the player has brought him, if he has him. */
  own?: { star: number; lv: number; rank: number };
}

export function compare(value: number, limit: string, wanted: number): boolean {
  switch (limit) {
    case 'eq':
      return value === wanted;
    case 'lt':
      return value < wanted;
    case 'gt':
      return value > wanted;
    case 'lte':
      return value <= wanted;
    case 'gte':
      return value >= wanted;
    default:
      return false;
  }
}

/** "country:include:1" and the like; `exact` asks for the very grade instead of at least that. */
export function meets({ row, grade, own }: Judged, type: string, limit: string, value: number, exact = false): boolean {
  if (type in OWNED) return !!own && compare(own[OWNED[type]], limit, value);
  if (!row || (limit !== 'include' && limit !== 'exclude')) return false;
  const wanted = limit === 'include';
  switch (type) {
    case 'country':
    case 'job':
    case 'sex':
    case 'quality':
      return (Number((row as Record<string, unknown>)[type]) === value) === wanted;
    case 'potential':
      return wanted ? (exact ? grade === value : grade >= value) : grade !== value;
    case 'hero':
    case 'army':
      return (Number((row as { id?: unknown }).id) === value) === wanted;
    default:
      return false;
  }
}
