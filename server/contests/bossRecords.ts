import { portraitOf } from '../player/frames';
import { rankScores } from '../core/ranked';
import { BattleType } from '../../src/core/BattleType';
import { PLACES_SENT } from '../../src/events/boss/bossRules';
import { holidayExtra } from '../activities/holiday';
import { heroInfosOf, teamHeroes } from '../battle/contestants';
import type { GameServer } from '../core/GameServer';
import { legionOf } from '../legion/legions';
import { existingPlayer, type Player } from '../core/Player';
import type { DeepReadonly } from '../core/Slices';
import { profileOf } from '../player/profile';
import { powerOf } from '../heroes/heroPower';
import { type Box, type BossFight, fightOf, bossStateOf } from './bossFight';

// The world boss in messages to clients: the boss, its killer, the damage ranking, opened boxes and the chat.

/** State of the fight for one player, with his own bonuses and claimed rewards. */
export function fightInfo(server: GameServer, player: Player) {
  const fight = fightOf(server);
  const { buffs, taken, reviveAt, revives } = bossStateOf(server, player);
  return {
    num: buffs,
    damageReward: taken.join(),
    reviveTime: reviveAt,
    reviveCount: revives,
    // The client ignores the player's own values above if `sign` is false.
    sign: true,
    worldBossInfo: bossRecord(fight),
    winPlayer: killerRecord(server, fight),
    randomReward: fight.boxes.map((box) => boxRecord(server, box)),
    bulletChat: fight.chat.map((line) => chatRecord(server, line)),
  };
}

const bossRecord = ({ boss, life, hurt, figure }: DeepReadonly<BossFight>) => ({
  bossId: boss,
  hpTotal: life,
  surplusHp: life - hurt,
  heroId: figure,
});

/** The player who has defeated the boss, with his team. Undefined until the boss is defeated. */
function killerRecord(server: GameServer, { killer, damages }: DeepReadonly<BossFight>) {
  const player = killer ? server.playerByUid(killer) : null;
  if (!player) return undefined;
  const { team, power } = teamAndPower(player, BattleType.COMBAT_TYPE_WORLDBOSS);
  const heroInfo = heroInfosOf(team).map(({ uid, id, level, soldierId, star, heroQuality: quality }) => ({
    uid,
    id,
    level,
    soldierId,
    star,
    quality,
  }));
  return { ...playerRecord(server, killer), heroInfo, totalPower: power, totalDamage: damages[killer] };
}

/** The first `PLACES_SENT` places of the damage ranking, and the place of `player` if it is a later one. */
export function rankRecords(server: GameServer, player: Player) {
  const actRewardStr = holidayExtra({ server, now: server.now });
  return ranking(fightOf(server))
    .map(([uid, damage], i) => ({ uid, damage, rank: i + 1 }))
    .filter(({ uid, rank }) => rank <= PLACES_SENT || uid === player.uid)
    .map(({ uid, damage, rank }) => ({ ...playerRecord(server, uid), damage, rank, actRewardStr }));
}

export const ranking = ({ damages }: DeepReadonly<BossFight>) => rankScores(damages);

export const boxRecord = (server: GameServer, { uid, time, reward }: Box) => ({
  ...playerRecord(server, uid),
  time,
  reward,
});

export const chatRecord = (server: GameServer, { uid, text, time }: BossFight['chat'][number]) => ({
  ...playerRecord(server, uid),
  content: text,
  time,
});

export const playerRecord = (server: GameServer, uid: number) => {
  const player = existingPlayer(server, uid);
  const { name, icon } = profileOf(player);
  const legion = legionOf({ server, player });
  return { playerUid: uid, name, icon, headFrame: portraitOf(player, server.now), factionUid: legion?.uid ?? 0 };
};

export const teamAndPower = (player: Player, type: number) => {
  const team = teamHeroes(player, type);
  return { team, power: powerOf(player, team) };
};
