import { Setting } from '../../src/core/settings';
import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { holidayExtra } from '../activities/holiday';
import type { Context } from '../core/Context';
import type { GameServer } from '../core/GameServer';
import { type Hero } from '../heroes/heroes';
import type { Player } from '../core/Player';
import { profileOf } from '../player/profile';
import { changePlayer } from '../core/reach';
import { numberSetting } from '../core/tables';
import { countDeed, Deed } from '../tasks/deeds';
import { playerRecord, fightInfo } from './bossRecords';
import { changeFight, otherWatchers } from './bossFight';

// Attacks on the world boss by players and computer players.

const RANDOM_DAMAGE = 0.2;

export type Report = Init<Messages['ProtoWorldBoss.WorldBossAttackResp']> & { time: number };

/**
 * Attacks the boss and sends the attack to all players who watch. The attacker himself gets the returned report, in
 * which `time` is the time of his next attack.
 */
export function attackBoss(server: GameServer, player: Player, hero: Hero | undefined, power: number): Report {
  const fight = changeFight(server);
  const healthBefore = fight.life - fight.hurt;
  // Roughly the attacker's power, but not more than the boss's remaining health.
  const randomFactor = 1 + RANDOM_DAMAGE * (2 * Math.random() - 1);
  const bossDamage = Math.min(healthBefore, Math.max(1, Math.round(power * randomFactor)));
  const totalDamage = (fight.damages[player.uid] ?? 0) + bossDamage;
  fight.hurt += bossDamage;
  fight.damages[player.uid] = totalDamage;

  // The attack uses the attack bonuses that the player has bought. Their gold counts as spent only now, because unused
  // bonuses are refunded.
  const goldForBonuses = fight.unused?.[player.uid];
  if (goldForBonuses) changePlayer(server, player, (context) => countDeed(context, Deed.SPENT, goldForBonuses));
  delete fight.unused?.[player.uid];

  const isDefeated = bossDamage === healthBefore;
  if (isDefeated) fight.killer = player.uid;
  const report = {
    ...playerRecord(server, player.uid),
    heroId: hero?.id ?? profileOf(player).icon,
    bossDamage,
    totalDamage,
    bossHp: healthBefore - bossDamage,
    time: Math.ceil(server.now + numberSetting(Setting.BOSS_REVIVAL_PAUSE)),
    win: isDefeated,
    actRewardStr: holidayExtra({ server, now: server.now }),
  };
  server.pushTo(otherWatchers(server, player), 'ProtoWorldBoss_WorldBossAttackReq', report);
  // The message about the winner also contains what each player has done himself.
  if (isDefeated)
    for (const connection of otherWatchers(server, player))
      server.pushTo([connection], 'ProtoWorldBoss_WorldBossInitReq', fightInfo(server, connection.player!));
  return report;
}

/**
 * Sends the winner to the player whose attack defeated the boss. This must follow the report of the attack, which the
 * window shows first.
 */
export function sendWinner(context: Context, { win }: Report): void {
  if (win) context.pushAfter('ProtoWorldBoss_WorldBossInitReq', fightInfo(context.server, context.player));
}
