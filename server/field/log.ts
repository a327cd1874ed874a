import type { Init } from '../../src/proto/codec';
import type { Messages } from '../../src/generated/proto/messages';
import { cellAt } from '../../src/fieldmap/grid';
import type { GameServer } from '../core/GameServer';
import { isComputerPlayer } from '../core/uids';
import { MailKind, sendMail } from '../social/mails';
import { type March, placeAt, Status } from './March';
import { translate } from '../core/translation';

type WireEvent = Init<Messages['ProtoQinHuangTreasure.EventLog']>;

const KEPT_EVENTS = 100;
/** Values of `eventType` in the log: where the fight took place. */
const ON_THE_WAY = 1;
const AT_A_SITE = 2;
const FROM_AMBUSH = 3;

/** Mail templates: two for the defender, one for the attacker. */
const ATTACKED_MAIL = 1002;
const ATTACKED_GATHERING_MAIL = 1004;
const ATTACKER_MAIL = 1007;

const events = (server: GameServer) => server.world.slice('fieldEvents', () => ({ all: [] as WireEvent[] }));

/** Fights on the treasure map, the newest first. */
export const eventLog = (server: GameServer): WireEvent[] =>
  server.world.look('fieldEvents', () => ({ all: [] as WireEvent[] })).all as WireEvent[];

export function logFight(
  server: GameServer,
  attacker: March,
  defender: March,
  winner: March,
  site: number,
  now: number,
): void {
  const { x, y } = placeAt(defender, now);
  const cell = cellAt(x, y);
  const eventType = attacker.status === Status.AMBUSHES ? FROM_AMBUSH : site ? AT_A_SITE : ON_THE_WAY;
  const log = events(server);
  log.all = [
    {
      eventType,
      playerUid1: attacker.leader.uid,
      playerName1: attacker.leader.name,
      factionId1: attacker.leader.legion,
      playerUid2: defender.leader.uid,
      playerName2: defender.leader.name,
      factionId2: defender.leader.legion,
      attackPlayerUid: attacker.leader.uid,
      winPlayerUid: winner.leader.uid,
      elementId: site,
      coordinate: `(${cell.x},${cell.y})`,
      createTime: Math.round(now * 1000),
    },
    ...log.all,
  ].slice(0, KEPT_EVENTS);
  reportAttack(server, attacker, defender, winner, now);
}

/** Sends both players a mail about the fight: the opponent, the place and the winner. */
export function reportAttack(server: GameServer, attacker: March, defender: March, winner: March, now: number): void {
  const place = placeAt(defender, now);
  const cell = cellAt(place.x, place.y);
  const report = (to: March, other: March, template: number) => {
    const reader = isComputerPlayer(to.leader.uid) ? null : server.playerByUid(to.leader.uid);
    if (reader)
      sendMail(server, reader, {
        kind: MailKind.REPORT,
        template,
        title: other.leader.name,
        text: [other.leader.name, cell.x, cell.y, winner.leader.name].join(),
        sender: translate('Your scouts'),
      });
  };
  report(defender, attacker, defender.status === Status.COLLECTS ? ATTACKED_GATHERING_MAIL : ATTACKED_MAIL);
  report(attacker, defender, ATTACKER_MAIL);
}
