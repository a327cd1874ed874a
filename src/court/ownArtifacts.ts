import { num } from '../core/num';
import { splitList } from '../core/splitList';
import type { RowOf } from '../core/TemplateReader';
import type { Reply } from '../proto/Proto';
import { copyOf } from '../proto/codec';
import { isSkillStone, SITES } from './artifactRules';
import { getItemData } from './godStones';

// The player's nine artifacts and his god stones. An artifact has an id such as 300 and six sites for stones, 301 to 306.
// A stone has a uid, a kind (`funid`) and a level. It is set into one site, or loose in the bag.
//
// The server sends everything after the login and after most changes (`keepInfo`). Three changes come alone: new stones
// (`keepStones`), an artifact that was refined, and one that has gained a star (`updateRefined`).
//
// The other functions answer questions of the windows, first about artifacts and then about stones.

export type Info = Reply<'ProtoWeapon_WeaponGetInfoReq'>;
/** An artifact as the server sends it. `rank` is its star, and `realLv` the level of its skill (see `skillLevel`). */
export type Artifact = Info['powerInfo'][0] & { realLv: number };

/** A god stone, either set into a site (a place on an artifact) or loose. */
export interface StoneRecord {
  stoneUid: number;
  stoneLv: number;
  stoneExp: number;
  /** Kind of the stone. */
  funid: number;
  /** Table row of the stone at its level: each level is an item of its own. */
  temItem: RowOf<'Item'>;
}

const emptyState = () => ({
  // The artifacts

  /** Level and experience that all artifacts share. */
  ArtiLv: 1,
  ArtiExp: 0,
  totalPower: 0,
  /** The artifacts themselves, not only their power. */
  artifactPower: [] as Artifact[],
  /** Power of each artifact before the last `keepInfo`, by its id. Windows show how it has changed. */
  lastPower: {} as Record<number, number>,

  // The stones

  /** Which stone is in which site: the stone's uid by site id, 0 for an empty site. */
  ArtifactData: {} as Record<number, number>,
  /** All stones by their uid. */
  GodStoneData: new Map<number, StoneRecord>(),
  /** The loose stones by their kind. Computed from the two fields above (`getStoneMap`). */
  funidTempleData: new Map<number, StoneRecord[]>(),
});

/** State of the player's artifacts and god stones. */
export const artifactState = emptyState();

export const clearData = (): void => void Object.assign(artifactState, emptyState());

/** Stores the player's artifacts and god stones as the server has sent them. */
export function keepInfo(info: Info): void {
  // The power of each artifact so far. `artifactPower` gets the new values below.
  artifactState.lastPower = Object.fromEntries(artifactState.artifactPower.map(({ id, power }) => [id, power]));
  artifactState.ArtiLv = info.lv || 1;
  artifactState.ArtiExp = info.exp;
  artifactState.totalPower = info.totalPower;
  // The stone in each site of an artifact; 0 for an empty site.
  for (const { weaponId: siteId, stoneUid } of info.weaponInfos) artifactState.ArtifactData[siteId] = num(stoneUid);
  artifactState.GodStoneData = new Map();
  keepStones(info.stoneInfos);
  // `skillLevel` depends on the stones, which were stored above.
  artifactState.artifactPower = info.powerInfo.map((artifact) => ({
    ...copyOf(artifact),
    realLv: skillLevel(artifact.id),
  }));
}

/** Adds new and changed stones; the server sends only these. */
export function keepStones(stones: Info['stoneInfos']): void {
  for (const { stoneUid, stoneLv, stoneExp, funid } of stones) {
    const temItem = getItemData(funid, stoneLv);
    if (temItem)
      artifactState.GodStoneData.set(num(stoneUid), { stoneUid: num(stoneUid), stoneLv, stoneExp, funid, temItem });
  }
  getStoneMap();
}

/**
 * Updates which stones are loose, and groups them by kind for `getFunidStone`. Returns nothing, despite its name.
 * Called after each change of the stones.
 */
export function getStoneMap(): void {
  const { ArtifactData: uidsBySite, GodStoneData: stones } = artifactState;
  const usedUids = new Set(Object.values(uidsBySite));
  const looseByKind = new Map<number, StoneRecord[]>();
  for (const stone of stones.values()) {
    if (usedUids.has(stone.stoneUid)) continue;
    const sameKind = looseByKind.get(stone.funid) ?? [];
    sameKind.push(stone);
    looseByKind.set(stone.funid, sameKind);
  }
  artifactState.funidTempleData = looseByKind;
}

/** Stores the star and the refined attributes of an artifact. */
export function updateRefined({ weaponId, rank, propMap }: Reply<'ProtoWeapon_WeaponQuenchingReq'>): void {
  const artifact = getSkillByIdx(weaponId);
  if (artifact) {
    artifact.rank = rank;
    artifact.propMap = propMap;
  }
}

/** Level of an artifact's skill: 1, and more if a skill stone is set into one of its sites. */
function skillLevel(artifact: number): number {
  const skillStone = SITES.map((site) => stoneAt(artifact + site)).find((stone) => stone && isSkillStone(stone.funid));
  return skillStone ? skillStone.temItem.level + 1 : 1;
}

// Questions about artifacts

/** An artifact (not a skill) of the player by its id, such as 300. */
export function getSkillByIdx(artifact: number): Artifact | undefined {
  return artifactState.artifactPower.find(({ id }) => id === artifact);
}

export function getPowerByIdx(artifact: number): number {
  return getSkillByIdx(artifact)?.power ?? 0;
}

export function gettLastPowerByIdx(artifact: number): number {
  return artifactState.lastPower[artifact] ?? 0;
}

/** Level of the skill that an artifact has. */
export function getTemple(artifact: number): number {
  return getSkillByIdx(artifact)?.realLv ?? 1;
}

/** The artifact that has been refined to the highest star. */
export function getCuiLianLv(): Artifact | undefined {
  return [...artifactState.artifactPower].sort((a, b) => b.rank - a.rank)[0];
}

// Questions about stones

/** Any stone of the player by its uid, loose or set into an artifact. */
export function getItOnBody(uid: number): StoneRecord | undefined {
  return artifactState.GodStoneData.get(uid);
}

/** The stone `uid` only if it is set into an artifact; undefined for a loose one. */
export function getIsOnBodyByMap(uid: number): StoneRecord | undefined {
  return Object.values(artifactState.ArtifactData).includes(uid) ? getItOnBody(uid) : undefined;
}

export function stoneAt(site: number): StoneRecord | undefined {
  return getItOnBody(artifactState.ArtifactData[site] ?? 0);
}

/** The loose stones of a kind. */
export function getFunidStone(kind: number): StoneRecord[] {
  return artifactState.funidTempleData.get(kind) ?? [];
}

/** The loose stones of several kinds: "1,2,3". */
export function getFunidArrStone(itype: unknown): StoneRecord[] {
  return splitList(itype).flatMap((kind) => getFunidStone(Number(kind)));
}

/** Whether no stone is set into the artifact. */
export function isNull(artifact: number): boolean {
  return !SITES.some((site) => artifactState.ArtifactData[artifact + site]);
}
