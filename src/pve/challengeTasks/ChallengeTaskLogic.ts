/*
 * Passes challenge task messages between the server and `ChallengeTaskData`. Each reply first
 * changes the data, then is announced to open windows and buttons, and last updates the red dots.
 * This order matters, because the listeners redraw from `ChallengeTaskData` and not from the
 * reply.
 */
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { Requests } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { BagData } from '../../items/BagData';
import { Proto, type Reply } from '../../proto/Proto';
import { showRewards } from '../../ui/widgets/showRewards';
import { ChallengeTaskData } from './ChallengeTaskData';

const { API } = Proto;

/** Requests the challenge tasks of all modes and claims their rewards. */
export class ChallengeTaskLogic {
  static receiveLogin(): void {
    GameEventManager.on(
      GameEventType.EVERY_DAY_RESET,
      ChallengeTaskLogic,
      ChallengeTaskLogic.sendMissionChallengeInfoReq,
    );
  }

  static clearData(): void {
    GameEventManager.offAllCaller(ChallengeTaskLogic);
    // Empties the shared instance without replacing it; `hasData` is false for each mode until the
    // next update.
    ChallengeTaskData.inst.clearData();
  }

  static sendMissionChallengeInfoReq(): void {
    // While the socket cannot send, the call does nothing.
    if (ManageBasis.GameSocket.canSend()) Requests.send(API.ProtoMission_MissionChallengeInfoReq);
  }

  static recvMissionChallengeInfoResp(reply: Reply<'ProtoMission_MissionChallengeInfoReq'>): void {
    // Replaces the counters and claimed ids of each mode in the reply; other modes keep theirs.
    for (const info of reply.info) ChallengeTaskData.inst.update(info);
    GameEventManager.eventMsg(API.ProtoMission_MissionChallengeInfoReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  /** Push after each change of a task's progress. */
  static recvMissionChallengeRefreshResp(reply: Reply<'ProtoMission_MissionChallengeRefreshReq'>): void {
    if (reply.info) ChallengeTaskData.inst.update(reply.info);
    GameEventManager.eventMsg(API.ProtoMission_MissionChallengeRefreshReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }

  static sendMissionGetChallengeRawReq(...id: number[]): void {
    // Tasks 12 and 13 claimed together give the `once` key "12,13".
    Requests.send(API.ProtoMission_MissionGetChallengeRawReq, { id }, { once: id.join(), context: id });
  }

  /** Shows the rewards of the tasks that the player has just claimed. */
  static recvMissionGetChallengeRawResp(reply: Reply<'ProtoMission_MissionGetChallengeRawReq'>): void {
    // `Requests.answered` holds the ids of the tasks that the request has claimed.
    const claimedTasks = (Requests.answered as number[] | undefined) ?? reply.id;
    // An id without a row in the table yields an empty list, so `flatMap` drops it.
    const rows = claimedTasks.flatMap(
      (id) => TemplateReader.getTemplateById(TemplateReader.MISSION_CHALLENGE, id) ?? [],
    );
    // The counters stay as they are; the recorded id alone turns a task from `REACHED` to
    // `CLAIMED`.
    for (const row of rows) ChallengeTaskData.inst.claimed(row);
    const mergedRewards = BagData.ClearUpItemArray(rows.flatMap(({ rewards }) => rewards.split(',')));
    showRewards(mergedRewards);
    GameEventManager.eventMsg(API.ProtoMission_MissionGetChallengeRawReq, reply);
    GameEventManager.event(GameEventType.RED_DOT_UPDATE);
  }
}
