import type { Init } from '../../proto/codec';
import { CharData } from '../../player/CharData';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { FULL_HEALTH, cellOf } from '../tutorialDetails';
import { HeroData } from '../../hero/heroes/HeroData';
import { LegionData } from '../../legion/LegionData';
import { MONSTER, RESOURCE } from '../elements/elementTypes';
import { ManResClass } from '../elements/ManResClass';
import type { MarchRecord } from './MarchingClass';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { type Point, cellCentre, cellOfText } from '../grid';
import { TREASURE_VARIANT } from '../shownMap';
import { type TutorialTarget, tutorialTarget } from '../tutorialTargets';
import { areaRow } from '../elements/elementRows';
import { getMapResDataToXY } from '../elements/elementStore';
import { start } from '../startAreas/ownStartArea';

// What a simulated march of the tutorial needs to know before it departs: its team, its target and its way. The records
// have the same form as those of real marches. `fakeExpeditions.ts` lets the march go there and back.

export type MarchFields = Init<MarchRecord>;
export interface Expedition {
  /** `RESOURCE` or `MONSTER`. */
  kind: number;
  /** The element to which the march goes, and how long each part of the march takes. */
  settings: TutorialTarget;
  /** The player's start area: its middle cell, and the centre of this cell in map pixels. */
  home: { cell: Point; place: Point };
  /** The value is in map pixels. */
  target: Point;
  /** Fields that all records of this simulated march share: its owner, heroes and target. */
  march: MarchFields;
}

/**
 * Plans a march of the tutorial from the player's start area to the resource or monster on a cell. The tutorial uses the
 * treasure map. Returns null if the target or the start area is missing.
 */
export function planExpedition(x: number, y: number, heroUids: string): Expedition | null {
  const element = getMapResDataToXY(x, y, TREASURE_VARIANT);
  const kind = element?.type === RESOURCE ? RESOURCE : MONSTER;
  const settings = tutorialTarget(kind === RESOURCE ? 'resource' : 'monster');
  const startArea = areaRow(start.PublicAreaID, TREASURE_VARIANT);
  if (!element || !settings || !startArea) return null;
  const startCell = cellOfText(startArea.place);
  const home = { cell: startCell, place: cellCentre(startCell.x, startCell.y) };
  const target = cellCentre(x, y);
  // `GuideFakeExpedition` adds the way from home to the target.
  const marchAtTarget: MarchFields = {
    ...recordOfTeam(heroUids),
    startCoordinateInfo: pixelsOf(target),
    destinationInfo: recordOfElement(element, { x, y }),
  };
  return { kind, settings, home, target, march: marchAtTarget };
}

/** The record that the server would send for an element. */
const recordOfElement = (element: ManResClass, cell: Point): MarchFields['destinationInfo'] => ({
  resourceId: element.id,
  elementType: element.type,
  destinationCoordinateInfo: cellOf(cell),
  // The value is in hundredths of a percent.
  wildMonsterHPRate: String(100 * element.monsterHPPer),
  name: element.monsterName,
  leader: element.monsterLeader,
  npcLv: element.monsterLv,
});

/** The fields of a march record that describe the player and his team. `heroUids`: uids of the heroes with commas. */
function recordOfTeam(heroUids: string): MarchFields {
  const heroes = heroUids
    .split(',')
    .filter((uid) => Number(uid) > 0)
    .flatMap((uid) => HeroData.getHeroByUid(uid) ?? []);
  // In these records, the id of a troop stands in two fields.
  const heroRecords = heroes.map(({ id, star, lv, rank, uid, itArmy: troop }) => ({
    id,
    star,
    lv,
    rank,
    uid,
    armyUid: troop,
    armyid: troop,
  }));
  return {
    playerUid: CharData.playerUid,
    playerName: CharData.charName,
    playerDefId: PlayerHeadFrameLogic.inst.m_nCurID,
    factionUid: LegionData.inst.legionID,
    serverId: CrossServerLogic.inst.getOwnServiceID(),
    heroUidStr: heroUids,
    heroViewId: heroes[0]?.id,
    heroSimpleInfoMap: Object.fromEntries(heroRecords.entries()),
    bloodVolumeData: heroes.map(({ uid }) => `${uid},${FULL_HEALTH}`).join(';'),
    bloodVolumeRate: FULL_HEALTH,
  };
}

/** A point of the map as the server sends it. */
export const pixelsOf = ({ x, y }: Point) => ({ X: Math.round(x), Y: Math.round(y) });
