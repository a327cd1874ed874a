import { MASTER } from '../../src/pve/monsterHunt/hunterRules';
import { Setting } from '../../src/core/settings';
import { Text, type TextId } from '../../src/core/texts';
import { attributesOf, VIP_LEVEL } from '../player/attributes';
import type { Context } from '../core/Context';
import { dailyCountsOf, countUpTo } from '../core/daily';
import type { GameServer } from '../core/GameServer';
import { membershipOf } from '../legion/legions';
import type { Player } from '../core/Player';
import { need } from '../core/Refusal';
import { numberSetting, row } from '../core/tables';
import type { Site } from './sites';

/** A monster that a lord has tracked down. */
export interface Quarry {
  finder: number;
  finderName: string;
  legion: number;
  /** Its place among those that he tracks; the last is the master of a stage. */
  slot: number;
  since: number;
  name: string;
  leader: number;
  level: number;
  power: number;
  quality: number;
  drop: string;
  /** Who has helped against a master. */
  helpers: number[];
}

export const KEPT: TextId = 800304;

/** So long what a lord has found is his. */
const isKept = (since: number, now: number): boolean => now < since + numberSetting(Setting.HUNT_RESERVED);

/** A beast that answered somebody else's call is not yet for all. */
export const isKeptFrom = (uid: number, { called }: Site, now: number): boolean =>
  !!called && called.by !== uid && isKept(called.at ?? 0, now);

/** What teams that go by themselves look for: neither tracked down nor a hero of legend, and to be had already. */
export const isForAll = (uid: number, site: Site, now: number): boolean =>
  !site.quarry && !site.legend && (site.from ?? 0) <= now && !isKeptFrom(uid, site, now);

const isOurs = (player: Player, { finder, legion }: Quarry): boolean =>
  player.uid === finder || (legion > 0 && membershipOf(player).legion === legion);

/** How often others may help a lord against a master. */
export const helpsOf = (finder: Player | null): number =>
  finder ? Number(row('VIP', attributesOf(finder)[VIP_LEVEL])?.hunterHelp) : 0;

/** For a while it is its finder's and his legion's. A master may be fought by others once each, and by the legion so often. */
export function needHunter({ server, player, now }: Context, quarry: Quarry): void {
  if (player.uid === quarry.finder) return;
  if (quarry.slot !== MASTER) {
    need(isOurs(player, quarry) || !isKept(quarry.since, now), KEPT);
    return;
  }
  if (isOurs(player, quarry))
    need(quarry.helpers.length < helpsOf(server.playerByUid(quarry.finder)), Text.LEGION_HELPS_SPENT);
  else need(!quarry.helpers.includes(player.uid), Text.FOUGHT_ALREADY);
}

/** So many monsters that others have tracked down bring a hunter something in a day. After that he only helps. */
const MOST_OF_OTHERS = 10;
const OF_OTHERS = 'othersHunted';

/** What a hunter would get for it. */
export const bountyFor = (player: Player, { finder, drop }: Quarry, now: number): string =>
  player.uid === finder || (dailyCountsOf(player, now)[OF_OTHERS] ?? 0) < MOST_OF_OTHERS ? drop : '';

/** What he gets for having beaten it. */
export const takeBounty = (player: Player, { finder, drop }: Quarry, now: number): string =>
  player.uid === finder || countUpTo(dailyCountsOf(player, now), OF_OTHERS, MOST_OF_OTHERS) ? drop : '';

type Fought = (server: GameServer, quarry: Quarry, won: boolean) => void;
const hunters: Fought[] = [];

/** Hears of every fight against a quarry, when it is over. */
export const onQuarry = (fought: Fought): void => void hunters.push(fought);

export function sendQuarryResult(server: GameServer, quarry: Quarry, won: boolean): void {
  for (const hear of hunters) hear(server, quarry, won);
}
