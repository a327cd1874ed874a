import { MarchingClass } from './MarchingClass';
import { MarchStatus } from '../rules';
import { BOSS_KEY, FightKind, MarchKind } from '../rules';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';

// What the labels of a march on a field map show about its state (`TeamLabels`)

/**
 * Kinds of fights in which the attack mark does not appear: attacks from an ambush, and two kinds that the server does
 * not send.
 */
const UNMARKED_FIGHTS = [-5, 1, FightKind.FROM_AMBUSH];

/** Pages of the controller `c_Status`, which shows the status of the march. */
enum StatusPage {
  MOVING,
  STATIONED,
  AMBUSH,
  COLLECTING,
  FOLLOWED_STILL,
  FOLLOWED,
  ATTACKING,
  BEATEN,
  FROM_AMBUSH,
}

/** A march that moves has no icon. */
const NO_ICON = StatusPage.MOVING;

/** Pages of the controller `c_protection`. */
enum Protection {
  NONE,
  BANNER,
  /** Truce between the servers of a season: no teams can be attacked. */
  TRUCE,
}

/** The status that the labels of a march show. While the view follows the march (`isFollowed`), they show only that. */
export function statusPageOf(march: MarchingClass, isFollowed: boolean): StatusPage {
  const { status } = march;
  if (march.marchingType === MarchKind.BOSS) return NO_ICON;
  if (isFollowed) {
    const isStill = status === MarchStatus.STATIONED || status === MarchStatus.AMBUSHES;
    return isStill ? StatusPage.FOLLOWED_STILL : StatusPage.FOLLOWED;
  }
  const isFighting = march.getMarchIsAtk();
  if (isFighting) {
    const isOurAmbush = march.battleType[0] === FightKind.FROM_AMBUSH && march.IsSameLegionOrMy();
    return isOurAmbush ? StatusPage.FROM_AMBUSH : StatusPage.ATTACKING;
  }
  const isOnTheWay = march.getMarchIsOperational();
  const hasHealth = march.HpPer > 0;
  if (isOnTheWay) return hasHealth ? StatusPage.MOVING : StatusPage.BEATEN;
  if (status === MarchStatus.STATIONED) return StatusPage.STATIONED;
  if (status === MarchStatus.AMBUSHES) return StatusPage.AMBUSH;
  // The only other marches gather something.
  return StatusPage.COLLECTING;
}

/** Whether a mark shows that a march is attacking. The boss never has it, and hunts only have it against the boss. */
export function isAttackMarked(march: MarchingClass): boolean {
  const isBoss = march.marchingType === MarchKind.BOSS;
  if (!march.getMarchIsAtk() || isBoss) return false;
  const [fight] = march.battleType;
  const isHuntWithoutBoss = fight === FightKind.HUNT && march.attackHeroUidStr !== BOSS_KEY;
  return !UNMARKED_FIGHTS.includes(fight) && !isHuntWithoutBoss;
}

export function protectionOf({ marchingType, protectiveTime }: MarchingClass, now: number): Protection {
  const hasTruce = marchingType === MarchKind.TEAM && CrossServerLogic.inst.IsCrossTruce();
  if (hasTruce) return Protection.TRUCE;
  return protectiveTime > now ? Protection.BANNER : Protection.NONE;
}
