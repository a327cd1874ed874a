import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { Requests } from '../core/Requests';
import { ResConfig } from '../core/ResConfig';
import { SysGameConfig } from '../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { timer } from '../engine/Timers';
import type { UiComponent } from '../engine/ui/UiComponent';
import type { UiObject } from '../engine/ui/UiObject';
import { UserUploadDataType } from '../platform/UserUploadDataType';
import { Proto, type Reply } from '../proto/Proto';
import { CharData } from './CharData';
import { type AttributeChange, hasJustOpened } from './hasJustOpened';
import { FrameState, PlayerHeadFrameItem } from './PlayerHeadFrameItem';
import { showFrameTitle } from './showFrameTitle';

const EXPIRY_CHECK_MS = 60_000;
const FIRST_HEAD = 1001;
const { API } = Proto;

/**
 * Head frames, the borders of players' portraits, and the titles that belong to them: those that exist, those that the
 * player owns, and the one that he wears. A player's portrait and frame are stored together, as in "1003:12".
 */
export class PlayerHeadFrameLogic {
  private static _inst: PlayerHeadFrameLogic | null = null;

  /** The id of the head frame that the player wears, or 0. */
  m_nCurID = 0;
  /** What `m_aryHeadFrame` returns. Null until it is read: it then creates the list from the table. */
  private frames: PlayerHeadFrameItem[] | null = null;

  static get inst(): PlayerHeadFrameLogic {
    return (PlayerHeadFrameLogic._inst ??= new PlayerHeadFrameLogic());
  }

  /** All head frames that exist on this platform, also those that the player does not own. */
  get m_aryHeadFrame(): PlayerHeadFrameItem[] {
    return (this.frames ??= TemplateReader.getTemplateArray('HeadFrame')
      .filter((row) => PlayerHeadFrameLogic.checkFrameOperator(row))
      .map((row) => new PlayerHeadFrameItem(row.id)));
  }

  receiveLogin(): void {
    timer.loop(EXPIRY_CHECK_MS, this, this.updateTime);
    GameEventManager.on(GameEventType.PLAYER_ATTR_UPDATE_SPECIFY, this, this.eventPlayerAttrUpdate);
  }

  clearData(): void {
    this.frames = null;
    this.m_nCurID = 0;
    timer.clearAll(this);
    GameEventManager.offAllCaller(this);
  }

  /** Called each minute: when a frame has expired, the server removes it and sends the remaining ones. */
  private updateTime(): void {
    const hasExpired = ({ nState, nTime }: PlayerHeadFrameItem) =>
      nState !== FrameState.LOCKED && nTime > 0 && nTime <= CharData.time;
    if (this.m_aryHeadFrame.some(hasExpired)) PlayerHeadFrameLogic.sendGetInfo();
  }

  private eventPlayerAttrUpdate(change: AttributeChange): void {
    if (hasJustOpened(change, FunctionManageIdx.HEAD_FRAME)) PlayerHeadFrameLogic.sendGetInfo();
  }

  getHeadFrame(id: number): PlayerHeadFrameItem | null {
    return this.m_aryHeadFrame.find((frame) => frame.nID === id) ?? null;
  }

  isShowRedDot(): boolean {
    return (
      FunctionManage.inst.IsOpen(FunctionManageIdx.HEAD_FRAME) &&
      this.m_aryHeadFrame.some((frame) => frame.nState === FrameState.CAN_ACTIVATE)
    );
  }

  /** Whether a frame exists on the player's platform. */
  static checkFrameOperator({ operator, operIgnore }: RowOf<'HeadFrame'>): boolean {
    const platform = String(SysGameConfig.Platform);
    const allowed = operator ?? '';
    if (allowed === 'all') return !(operIgnore ?? '').split(',').includes(platform);
    const isForNone = allowed === '-1';
    return !isForNone && allowed.split(',').includes(platform);
  }

  // Requests and replies

  static sendGetInfo(): void {
    if (FunctionManage.inst.IsOpen(FunctionManageIdx.HEAD_FRAME)) Requests.send(API.ProtoPlayer_PlayerTitleInfoReq);
  }

  /** Stores the frames that the player owns or can activate, and the one that he wears. */
  static recvGetInfo({ titleId, playerTitle }: Reply<'ProtoPlayer_PlayerTitleInfoReq'>): void {
    const { inst } = PlayerHeadFrameLogic;
    const wearsOther = inst.m_nCurID !== titleId;
    inst.m_nCurID = titleId;
    // The list is created again from the table: frames that are not in the reply are locked.
    inst.frames = null;
    for (const record of playerTitle) inst.getHeadFrame(record.titleId)?.init(record);
    if (wearsOther) ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.CHANG_FRAME);
    GameEventManager.event(GameEventType.PLAYER_HEAD_FRAME_UPDATE);
  }

  static sendActivation(titleId: number): void {
    Requests.send(API.ProtoPlayer_PlayerActivateTitleReq, { titleId }, { once: true });
  }

  static recvActivation({ playerTitle }: Reply<'ProtoPlayer_PlayerActivateTitleReq'>): void {
    const frame = playerTitle && PlayerHeadFrameLogic.inst.getHeadFrame(playerTitle.titleId);
    if (!frame) return;
    frame.init(playerTitle);
    GameEventManager.event(GameEventType.PLAYER_HEAD_FRAME_UPDATE, { type: 'activation', id: frame.nID });
  }

  static sendUse(titleId: number): void {
    Requests.send(API.ProtoPlayer_PlayerUseTitleReq, { titleId }, { once: true });
  }

  static recvUse({ titleId }: Reply<'ProtoPlayer_PlayerUseTitleReq'>): void {
    PlayerHeadFrameLogic.inst.m_nCurID = titleId;
    GameEventManager.event(GameEventType.PLAYER_HEAD_FRAME_UPDATE, { type: 'use' });
    ManageBasis.SdkProcess.UserUploadData(UserUploadDataType.CHANG_FRAME);
  }

  // Drawing heads, frames and titles

  /** Shows a head with its frame. `who` is "own", or "head id:frame id" for another player. */
  static updateHead(component: UiComponent | null, who = 'own'): void {
    if (!component) return;
    const ownHead = [CharData.getHeadId, PlayerHeadFrameLogic.inst.m_nCurID];
    const [head, frame] = who === 'own' ? ownHead : who.split(':').map(Number);
    const picture = component.findChild('loader_content') as UiObject | null;
    if (picture && head > 0) picture.icon = ResConfig.getHeroHeadUrl(head);
    const hasFrame = frame > 0;
    component.setPage('c_frame', hasFrame);
    const border = component.findChild('lod_frame') as UiObject | null;
    if (border && hasFrame) border.icon = ResConfig.getHeroFrame(frame);
  }

  /** Shows the head of another player ("head id:frame id"). If he has not chosen a head yet, he has the first one. */
  static showHeadOf(component: UiComponent | null, who = ''): void {
    const [head, frame = 0] = who.split(':');
    const hasChosen = Number(head) > 0;
    PlayerHeadFrameLogic.updateHead(component, hasChosen ? who : `${FIRST_HEAD}:${frame}`);
  }

  /** Shows the title of a head frame, or hides it if the frame does not exist. */
  static updateFrameUI(component: UiComponent | null, frameId: number): void {
    if (component) showFrameTitle(component, TemplateReader.getTemplateById('HeadFrame', frameId));
  }
}
