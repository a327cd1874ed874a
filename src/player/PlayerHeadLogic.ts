import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { NO_ANSWER, Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { Proto } from '../proto/Proto';
import { CharData } from './CharData';

interface OldHead {
  id: number;
  path: string;
}

function showHead(id: number, path: string): void {
  CharData.SetHead(path);
  CharData.SetHeadId = id;
  GameEventManager.event(GameEventType.PLAYER_HEAD_UPDATE);
}

/** The player's head picture. A new one is shown at once, and the old one returns if the server refuses the change. */
export class PlayerHeadLogic {
  static receiveLogin(): void {
    GameEventManager.on(GameEventType.REQUEST_FAILED, PlayerHeadLogic, PlayerHeadLogic.putHeadBack);
    GameEventManager.on(GameEventType.LOGIN_REGISTER_SUCCESS, PlayerHeadLogic, PlayerHeadLogic.showHeadOfServer);
  }

  static clearData(): void {
    GameEventManager.offAllCaller(PlayerHeadLogic);
  }

  /** Shows the new head at once. If the server refuses the change, the old head returns. */
  static changeHead(id: number): void {
    const oldHead = { id: CharData.getHeadId, path: CharData.m_playerHead };
    if (id === oldHead.id || !PlayerHeadLogic.sendPlayerIcon(id, oldHead)) return;
    showHead(id, ResConfig.getHeroHeadUrl(id));
  }

  static sendPlayerIcon(iconId: number, oldHead?: OldHead): boolean {
    return Requests.send(Proto.API.ProtoPlayer_PlayerChangeIconReq, { iconId }, { once: true, context: oldHead });
  }

  /** Called when a request has failed. Without a reply, the server may have changed the head: the next login shows it. */
  private static putHeadBack(code: number, errno: number, oldHead?: OldHead): void {
    if (code === Proto.API.ProtoPlayer_PlayerChangeIconReq && oldHead && errno !== NO_ANSWER)
      showHead(oldHead.id, oldHead.path);
  }

  /**
   * Called after each login: shows the head that the server has stored. If the reply to a change was lost with the
   * connection, the client may show another one.
   */
  private static showHeadOfServer(): void {
    const id = CharData.getHeadId;
    showHead(id, ResConfig.getHeroHeadUrl(id));
  }

  static recvPlayerIcon(): void {
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.CHANG_AVATAR);
  }
}
