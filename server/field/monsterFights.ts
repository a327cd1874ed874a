import { cellKey } from '../../src/fieldmap/grid';
import { FightKind } from '../../src/fieldmap/rules';
import { Detail } from '../../src/pvp/season/seasonRules';
import { attributesOf, changeAttribute } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { Work, countSeasonWork } from '../season/rivalry';
import { strikeLegend } from './legends';
import { type March, Next, FULL_HEALTH } from './March';
import { groupOwner } from './marches';
import { showSpoils, sendSite } from './marchUpdates';
import { takeBounty, sendQuarryResult } from './quarries';
import { changeSite, removeSite, siteRow, type Site, siteAt, strengthOfSite } from './sites';
import { dropOf } from './siteDrops';
import { addGoods } from './gathering';
import {
  FIGHT_SECONDS,
  LARGEST_LOSS_OF_WINNER,
  luck,
  strengthOf,
  ALL_HEALTH,
  hurt,
  showFight,
  countKilledSoldiers,
} from './marchFights';

// Marches fight the monsters of the treasure map, and strike at its legendary heroes.

/** Share of its health that a team loses when it strikes a legendary hero. */
const LOSS_AGAINST_LEGEND = 0.5;

/** A strike at a legendary hero counts for the hunt even if he survives. The team returns home wounded. */
export function strikeAtLegend(server: GameServer, march: March, now: number): void {
  const reward = strikeLegend(server, march, strengthOf(march) * luck(), now);
  addGoods(march, reward);
  hurt(server, march, LOSS_AGAINST_LEGEND);
  // Clients show the hero until the end of the fight, even if this strike has defeated him.
  const isBeaten = !siteAt(server, march.target);
  sendSite(server, cellKey(march.target.x, march.target.y), isBeaten ? now + FIGHT_SECONDS : 0);
  showFight(server, march, now, { kind: FightKind.MONSTER, won: true, against: '' }, Next.GO_HOME);
  showSpoils(server, march, reward);
}

/** A march fights the monster at its target. The stronger one wins. */
export function hunt(server: GameServer, march: March, site: Site, now: number): void {
  // The stamina for this hunt is spent: nothing is given back any more.
  march.stamina = 0;
  const { leader, target } = march;
  const { quarry } = site;
  const key = cellKey(target.x, target.y);
  const teamStrength = strengthOf(march) * luck();
  const monsterStrength = (strengthOfSite(site) * site.health) / FULL_HEALTH;
  const won = teamStrength >= monsterStrength;
  const healthLost = won ? (LARGEST_LOSS_OF_WINNER * monsterStrength) / teamStrength : ALL_HEALTH;
  const booty = won ? bootyOf(server, march, site) : '';
  hurt(server, march, healthLost);

  if (won) {
    addGoods(march, booty);
    removeSite(server, key);
    countHunt(server, march, site);
  } else {
    // The monster keeps its wounds for the next team, but survives them.
    const health = Math.floor(site.health * (1 - teamStrength / monsterStrength));
    changeSite(server, key, { health: Math.max(1, health) });
  }
  if (quarry) {
    // Another player has tracked down the monster, and this one has helped him in vain.
    if (!won && leader.uid !== quarry.finder) quarry.helpers.push(leader.uid);
    sendQuarryResult(server, quarry, won);
  }

  sendSite(server, key, now + FIGHT_SECONDS);
  showFight(server, march, now, { kind: FightKind.MONSTER, won, against: '' }, Next.GO_HOME);
  // Comes last, because the update that `showFight` has created also shows the booty.
  if (won) showSpoils(server, march, booty);
}

/** The reward for a beaten monster. For monsters that other players have tracked down, it is limited each day. */
function bootyOf(server: GameServer, march: March, site: Site): string {
  const owner = groupOwner(server, march);
  return site.quarry && owner ? takeBounty(owner, site.quarry, server.now) : dropOf(site);
}

/** Id of the player's attribute with the highest level of a field monster that he has beaten. */
export const HUNTED_LEVEL = 20194;

/** Counts a beaten monster for the season, for the player's highest level and for his killed soldiers. */
function countHunt(server: GameServer, march: March, site: Site): void {
  const { uid } = march.leader;
  const { lv: level } = siteRow(site);
  const owner = groupOwner(server, march);
  // The row of a tracked monster does not have its real level.
  if (owner && !site.quarry) {
    // The player may hunt monsters up to one level above the highest that he has beaten.
    const highestSoFar = attributesOf(owner)[HUNTED_LEVEL] ?? 0;
    if (level > highestSoFar)
      changePlayer(server, owner, (context) => changeAttribute(context, HUNTED_LEVEL, level - highestSoFar));
  }
  countSeasonWork(server, uid, Work.HUNT, 1, { [`${Detail.MONSTERS_OF_LEVEL}_${level}`]: 1 });
  countKilledSoldiers(server, uid);
}
