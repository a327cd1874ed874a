import { dayNumber } from '../../src/core/day';
import { Setting } from '../../src/core/settings';
import { BOSS_KINDS, BossActivityID, rankReward } from '../../src/events/boss/bossRules';
import { withHoliday } from '../activities/holiday';
import { type Run, runningActivities } from '../activities/schedule';
import { heroesInTeam } from '../battle/contestants';
import { attributesOf, POWER } from '../player/attributes';
import type { GameServer } from '../core/GameServer';
import { findComputerPlayer } from '../lords/computerPlayers';
import { computerPlayersReady, UNMEASURED_HEALTH } from '../lords/presence';
import { isComputerPlayer } from '../core/uids';
import { sendMail } from '../social/mails';
import { MailKind } from '../social/mailbox';
import { existingPlayer, type Player } from '../core/Player';
import { changePlayer } from '../core/reach';
import { repayGold, mergeRewards } from '../player/rewards';
import { everySecond } from '../core/seconds';
import { existingRow, numberSetting, table } from '../core/tables';
import { worldLevel } from '../lords/worldLevel';
import { translate } from '../core/translation';
import type { DeepReadonly } from '../core/Slices';
import { ranking } from './bossRecords';
import { mayAttack, healthFor, SECONDS_BETWEEN_COMPUTER_ATTACKS } from './bossHealth';
import { openBox } from './bossBoxes';
import { attackBoss } from './bossAttacks';
import {
  type BossFight,
  FIGURE_ID_BASE,
  noFight,
  fightOf,
  changeFight,
  isFought,
  isBehind,
  bossStateOf,
} from './bossFight';

// The course of a fight against the world boss: `startFight` chooses the boss of the day, and `healthFor` computes its
// health. Players and computer players attack it. When it is defeated or the time is over, `settleFight` mails the
// prizes. Until the activity ends, players can claim their rewards; `mailUnclaimedRewards` mails the others.

everySecond((server) => {
  const { now } = server;
  const fight = fightOf(server);
  // What is left to do for the last fight comes first, since `startFight` resets its state. `isCleared` and `isPaid` say
  // that it was done.
  if (!fight.isCleared && now >= fight.closes) mailUnclaimedRewards(server);
  if (!fight.isPaid && (fight.killer || now >= fight.end)) settleFight(server);

  const run = runningActivities({ server, now }).find(({ define }) => define.id in BossActivityID);
  if (run && run.start !== fight.start) startFight(server, run);
  if (run && fight.life === UNMEASURED_HEALTH && computerPlayersReady(server))
    changeFight(server).life = healthFor(server, run);
  const isComputerPlayersTurn =
    server.computerPlayers && (Math.floor(now) % SECONDS_BETWEEN_COMPUTER_ATTACKS === 0 || isBehind(fight, now));
  if (run && isComputerPlayersTurn && now < fight.closes) actAsComputerPlayer(server, fight, run);
});

/**
 * Begins the fight against the boss of the day. Its health is computed as soon as all computer players are ready. The
 * damage per second in earlier fights (`pace`) is kept, because the health depends on it.
 */
function startFight(server: GameServer, { define, start, end }: Run): void {
  const isOnFieldMap = define.id === BossActivityID.RMAPBoss;
  const bosses = [...table(isOnFieldMap ? 'HLBOSS' : 'BOSS').keys()].map(Number);
  const bossOfDay = bosses[dayNumber(start) % bosses.length];
  const fightSeconds = Number(define.param);
  Object.assign(changeFight(server), noFight(), {
    kind: define.id,
    start,
    end: Math.min(end, start + fightSeconds),
    // After the fight, players can claim their rewards until the activity ends.
    closes: end,
    isPaid: false,
    isCleared: false,
    boss: bossOfDay,
    figure: FIGURE_ID_BASE + bossOfDay,
    life: UNMEASURED_HEALTH,
  });
}

/** A random computer player attacks the boss or, after its defeat, opens the box that he has earned. */
function actAsComputerPlayer(server: GameServer, fight: DeepReadonly<BossFight>, run: Run): void {
  const computerPlayer = findComputerPlayer(server, Math.random, mayAttack(run));
  if (!computerPlayer) return;
  const [hero] = heroesInTeam(computerPlayer, '');
  // Computer players who attack the boss on the field map are sent there by `field/beast.ts`.
  const canAttack = isFought(fight, server.now) && fight.kind === BossActivityID.WMAPBoss;
  const hasEarnedBox = fight.killer && fight.damages[computerPlayer.uid];
  if (canAttack) attackBoss(server, computerPlayer, hero, attributesOf(computerPlayer)[POWER]);
  else if (hasEarnedBox && fight.boxes.length < MAX_COMPUTER_PLAYER_BOXES) openBox(server, computerPlayer);
}

const MAX_COMPUTER_PLAYER_BOXES = 30;

// Rewards

/** Pays a fight that has ended: mails the prizes and refunds attack bonuses that were not used. */
function settleFight(server: GameServer): void {
  const fight = changeFight(server);
  fight.isPaid = true;

  // The health of the next boss of this kind depends on the damage that all players have done per second.
  const foughtSeconds = Math.min(server.now, fight.end) - fight.start;
  // Each player must pause between two attacks. A boss that falls within the first pause has suffered only one attack
  // of each player: divide by the whole pause, or the damage per second would be far too high.
  const seconds = Math.max(foughtSeconds, numberSetting(Setting.BOSS_REVIVAL_PAUSE));
  (fight.pace ??= {})[fight.kind] = fight.hurt / seconds;

  for (const [i, [uid]] of ranking(fight).entries()) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    if (player) mailPrizes(server, fight, player, i + 1);
  }

  const { unused: goldToRefund = {} } = fight;
  for (const [uid, gold] of Object.entries(goldToRefund))
    changePlayer(server, existingPlayer(server, Number(uid)), (context) =>
      repayGold(context, gold, translate('strength against the boss that came too late')),
    );
}

const RANK_REWARDS = 3;

/** Mails a player the prize for his place in the damage ranking, and another one if he has defeated the boss. */
function mailPrizes(server: GameServer, fight: BossFight, player: Player, place: number): void {
  const letter = { kind: MailKind.SYSTEM, title: translate('World Boss'), sender: translate('The Master of the Hunt') };
  const awards = [...table('RANK_AWARD').values()].filter(({ type }) => type === RANK_REWARDS);
  const rewards = rankReward(awards, place, worldLevel(server));
  if (rewards)
    sendMail(server, player, {
      ...letter,
      text: translate('You took place {s1} against the boss of the realm.', place),
      rewards: withHoliday({ server, now: server.now }, rewards),
    });
  if (player.uid === fight.killer)
    sendMail(server, player, {
      ...letter,
      text: translate('Yours was the last blow. The realm thanks you.'),
      rewards: existingRow(fight.kind === BossActivityID.RMAPBoss ? 'HLBOSS' : 'BOSS', fight.boss).killRewards,
    });
}

/** Mails the rewards that players have not claimed before the boss window closed. */
function mailUnclaimedRewards(server: GameServer): void {
  const fight = changeFight(server);
  fight.isCleared = true;
  for (const uid of Object.keys(fight.damages).map(Number)) {
    const player = isComputerPlayer(uid) ? null : server.playerByUid(uid);
    const unclaimed = player ? unclaimedRewards(server, player) : [];
    if (!player || !unclaimed.length) continue;
    bossStateOf(server, player).taken.push(...unclaimed.map(({ id }) => id));
    sendMail(server, player, {
      kind: MailKind.SYSTEM,
      title: translate('Rewards of the boss'),
      text: translate('You left these rewards behind.'),
      rewards: mergeRewards(unclaimed.map(({ rewards }) => rewards)),
      sender: translate('The Master of the Hunt'),
    });
  }
}

/** Rewards that the player's damage has reached and that he has not claimed. */
export function unclaimedRewards(server: GameServer, player: Player) {
  const { kind, damages } = fightOf(server);
  const { taken: claimed } = bossStateOf(server, player);
  const ownDamage = damages[player.uid] ?? 0;
  return [...table('BOSSDAMAGE').values()].filter(
    ({ id, type, damage: neededDamage }) =>
      type === BOSS_KINDS[kind] && neededDamage <= ownDamage && !claimed.includes(id),
  );
}
