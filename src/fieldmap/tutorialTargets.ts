import { start } from './startAreas/ownStartArea';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { TemplateReader } from '../core/TemplateReader';
import { redraw, setResouMapData } from './elements/elements';
import { elementRow } from './elements/elementRows';
import { cellKey } from './grid';
import { ManResClass } from './elements/ManResClass';
import { ElementType } from './rules';
import { field, storeOf, TREASURE_VARIANT, Lesson } from './shownMap';
import { MONSTER, RESOURCE } from './elements/elementTypes';
import { getMapResData } from './elements/elementStore';

// The tutorial sends the player to a resource and a monster near his start area. `RMapGuideResJudgment` adds both to
// the treasure map and removes them again. Each start area has its own two, in the columns `resource` and `monster` of
// its table row.

/** Target of a march in the tutorial: a resource or a monster. `element`: its id. `power`: power of the monster. */
export interface TutorialTarget {
  secondsToTarget: number;
  secondsAtTarget: number;
  secondsBack: number;
  element: number;
  x: number;
  y: number;
  power: number;
}

/** The first resource or monster to which the tutorial sends a team. */
export function tutorialTarget(kind: 'resource' | 'monster'): TutorialTarget | null {
  const ownArea = TemplateReader.getTemplateById(TemplateReader.HLMAPAREA, start.PublicAreaID);
  if (!ownArea?.[kind]) return null;
  const [secondsToTarget, secondsAtTarget, secondsBack, element, x, y, power = 0] = ownArea[kind]
    .split(',')
    .map(Number);
  return { secondsToTarget, secondsAtTarget, secondsBack, element, x, y, power };
}

/**
 * Adds the resource and the monster that the tutorial still needs, and removes them when it is over. Runs again after
 * each jump to another step of the tutorial.
 */
export function RMapGuideResJudgment(): void {
  const resource = tutorialTarget('resource');
  const monster = tutorialTarget('monster');
  if (!resource || !monster) return;
  const isTutorialOver = !SysGameConfig.GUIDE_ONGOING;
  if (isTutorialOver) {
    GameEventManager.off(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);
    removeElement(resource);
    removeElement(monster);
    return;
  }
  GameEventManager.on(GameEventType.GUIDE_STEP_JUMP, null, RMapGuideResJudgment);

  // The player first gathers the resource, and then hunts the monster.
  const hasGathered = field.guide > Lesson.GATHER;
  const hasHunted = field.guide > Lesson.HUNT;
  if (!hasGathered) addElement(resource, RESOURCE);
  if (!hasHunted) {
    const row = elementRow(monster.element, TREASURE_VARIANT);
    Object.assign(addElement(monster, MONSTER), {
      monsterName: row?.name,
      monsterLv: row?.lv,
      monsterLeader: row?.leader,
      monsterHPPer: 100,
    });
  }

  if (!field.map) return;
  redraw();
  GameEventManager.event(GameEventType.RMAP_GUIDE_RES_UPDATA);
}

function addElement({ element: id, x, y }: TutorialTarget, type: number): ManResClass {
  const element = storeOf(getMapResData(TREASURE_VARIANT), cellKey(x, y), () => new ManResClass());
  return Object.assign(element, { id, type, point: { x, y }, ResTM: elementRow(id, TREASURE_VARIANT) });
}

function removeElement({ x, y }: TutorialTarget): void {
  if (!getMapResData(TREASURE_VARIANT).has(cellKey(x, y))) return;
  const removal = { elementType: ElementType.REMOVED, destinationCoordinateInfo: { X: x, Y: y } };
  setResouMapData([removal], TREASURE_VARIANT);
}

/** The picture of the "resource" or "monster" at which the tutorial points. */
export function getRmapGuideResObj(name: string): object | null {
  const target = name === 'resource' || name === 'monster' ? tutorialTarget(name) : null;
  return (target && field.map?.getResNode(target.x, target.y)) ?? null;
}
