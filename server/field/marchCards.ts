import type { GameServer } from '../core/GameServer';
import { changePlayer } from '../core/reach';
import { existingRow } from '../core/tables';
import { isComputerPlayer } from '../core/uids';
import { groupsOf } from '../troops/groups';
import type { March } from './March';

/** Ids in `NOTICE` of the notices at the top of the screen. */
export enum MarchCard {
  ATTACKED = 1001,
  TURNS_BACK = 1022,
}

/** Shows the owner a notice about his march, whatever screen is open. A tap on it opens the field map. */
export function showCard(server: GameServer, { leader, cart, group }: March, noticeId: MarchCard): void {
  const owner = isComputerPlayer(leader.uid) ? null : server.playerByUid(leader.uid);
  if (!owner) return;
  const marchName = cart ? `your ${existingRow('EXPRESS', cart.quality).name}` : groupsOf(owner).all[group]?.name;
  if (marchName)
    changePlayer(server, owner, (context) =>
      context.push('ProtoChat_ChatPushNoticeReq', { noticeId, textParams: [marchName] }),
    );
}
