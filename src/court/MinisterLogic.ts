import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { numberSetting } from '../core/numberSetting';
import { prompt } from '../core/prompt';
import { NO_ANSWER, Requests } from '../core/Requests';
import { Setting } from '../core/settings';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { TimeUtil } from '../core/TimeUtil';
import { CharData } from '../player/CharData';
import { Proto, type Reply } from '../proto/Proto';
import { MinisterData } from './MinisterData';
import { PalaceData } from './PalaceData';

const { API } = Proto;
const E = GameEventType;
const APPOINTED_TEXT = 601499;
const VACANT_TEXT = 601504;
/** The message that a post was filled or vacated is shown only within this number of seconds after the request. */
const SECONDS_TO_ANNOUNCE = 5;
/** Value of `type` with which a request only asks for the respects, favours and messages. */
const GET_RESPECTS = 0;

const posts = () => TemplateReader.getTemplateArray(TemplateReader.MINISTER);

/**
 * The posts at court (the king and his ministers) and their holders. The server sends all posts after the login and
 * after each change (`recvGetInfo`). A player who has the right to fill a post requests this with `sendSetInfo`; a
 * message confirms the change as soon as the post has the requested holder (`postsChanged`). New holders are collected
 * in `m_aryUpdateID` until a window has announced them to this player.
 */
export class MinisterLogic {
  private static _inst: MinisterLogic | null = null;

  static get inst(): MinisterLogic {
    return (MinisterLogic._inst ??= new MinisterLogic());
  }

  /** Posts at court by id, in the order of the table; vacant posts are included. */
  m_mapData = new Map<number, MinisterData>();
  /** Whether the server has sent the posts since the login. */
  private hasReceivedPosts = false;
  /**
   * The appointment that the player has requested last: post, time on the device's clock, and new holder (0 for a
   * dismissal). Null when none is pending. Set by `sendSetInfo`, cleared by `postsChanged` or `requestFailed`.
   */
  private request: { m_nSetMinisterID: number; m_nSetMinisterTime: number; uid: number } | null = null;
  /** Ids of the posts whose new holders have not been announced to the player yet. `takeNewHolders` clears them. */
  m_aryUpdateID: number[] = [];

  constructor() {
    this.clearData();
  }

  receiveLogin(): void {
    PalaceData.inst.MinisterLogic = this;
    GameEventManager.on(E.REQUEST_FAILED, this, this.requestFailed);
  }

  clearData(): void {
    GameEventManager.off(E.REQUEST_FAILED, this, this.requestFailed);
    this.request = null;
    this.m_aryUpdateID = [];
    this.hasReceivedPosts = false;
    this.initMap();
  }

  /** Makes all posts vacant. */
  initMap(): void {
    this.m_mapData = new Map(posts().map(({ id }) => [id, new MinisterData(id)]));
  }

  // Holders of the posts, as the server sends them

  /** Sends nothing: the server sends the posts after login and after every change. */
  static sendGetInfo(): void {}

  /** Stores who holds which post at court. */
  static recvGetInfo({ ministers }: Reply<'ProtoMinister_MinisterGetInfoReq'>): void {
    const { inst } = MinisterLogic;
    const { m_mapData: m_mapDataBack } = inst;
    inst.initMap();
    for (const [id, info] of Object.entries(ministers)) inst.m_mapData.get(Number(id))?.init(info);
    // With the posts, it also changes whose respects and favours the server sends: request them again.
    Requests.send(API.ProtoCityPos_CityPosKingGiftReq, { type: GET_RESPECTS, pms: '' });
    if (inst.hasReceivedPosts) inst.checkOfficialChange(m_mapDataBack);
    inst.hasReceivedPosts = true;
    inst.postsChanged();
  }

  /**
   * Collects the posts that have other holders than in the previous map, to announce them. The player's own
   * appointments are left out, because `recvSetInfo` has already stored them there.
   */
  private checkOfficialChange(m_mapDataBack: ReadonlyMap<number, MinisterData>): void {
    for (const [id, { playerUID }] of this.m_mapData)
      if (playerUID && playerUID !== m_mapDataBack.get(id)?.playerUID) this.addNewHolder(id);
  }

  /** Updates the windows after changes at court, and confirms the appointment or dismissal that the player requested. */
  private postsChanged(): void {
    // Posts that have become vacant are no longer announced.
    this.m_aryUpdateID = this.m_aryUpdateID.filter((id) => this.m_mapData.get(id)?.playerUID);
    GameEventManager.event(E.MINISTER_LOGIC_UPDATE);

    const { request } = this;
    const isDone = !!request && this.m_mapData.get(request.m_nSetMinisterID)?.playerUID === request.uid;
    if (!isDone) return;
    this.request = null;
    const wasRequestedLately = TimeUtil.curTimeStamp - request.m_nSetMinisterTime < SECONDS_TO_ANNOUNCE;
    if (wasRequestedLately) prompt(request.uid ? APPOINTED_TEXT : VACANT_TEXT);
  }

  // Appointments by the player

  /** Appoints a player to a post at court. With `uid` 0 the post becomes vacant. */
  static sendSetInfo(id: number, uid: number): void {
    const { inst } = MinisterLogic;
    if (!Requests.send(API.ProtoMinister_MinisterSetReq, { id, playerUid: BigInt(uid) }, { once: id })) return;
    inst.request = { m_nSetMinisterID: id, m_nSetMinisterTime: TimeUtil.curTimeStamp, uid };
  }

  static recvSetInfo({ ministerInfo }: Reply<'ProtoMinister_MinisterSetReq'>): void {
    const { inst } = MinisterLogic;
    for (const info of ministerInfo) inst.m_mapData.get(info.id)?.init(info);
    inst.postsChanged();
  }

  /**
   * Stops waiting for the requested appointment if the server has refused it. If only the reply was lost, the post may
   * still change.
   */
  private requestFailed(code: number, errno: number): void {
    if (code === API.ProtoMinister_MinisterSetReq && errno !== NO_ANSWER) this.request = null;
  }

  // New holders to announce

  /** The posts of `m_aryUpdateID` with their data. */
  get newHolders(): MinisterData[] {
    return this.m_aryUpdateID.flatMap((id) => {
      const post = this.getMinisterDataByMinisterID(id);
      return post?.playerUID ? [post] : [];
    });
  }

  /** Returns `newHolders` and forgets them, so that they are announced only once. */
  takeNewHolders(): MinisterData[] {
    const { newHolders } = this;
    this.m_aryUpdateID = [];
    return newHolders;
  }

  private addNewHolder(id: number): void {
    if (!this.m_aryUpdateID.includes(id)) this.m_aryUpdateID.push(id);
  }

  /** Requests the posts whose new holders the player has not seen yet. */
  static sendChangeRecInfo(): void {
    Requests.send(API.ProtoMinister_MinisterChangeRecReq, {});
  }

  static recvChangeRecInfo({ jods }: Reply<'ProtoMinister_MinisterChangeRecReq'>): void {
    for (const id of jods) MinisterLogic.inst.addNewHolder(id);
  }

  // Questions about posts and their holders

  getMinisterDataByMinisterID(post: number | string): MinisterData | null {
    return this.m_mapData.get(Number(post)) ?? null;
  }

  getMinisterDataByPlayerUID(uid: number): MinisterData | null {
    return [...this.m_mapData.values()].find(({ playerUID }) => playerUID === uid) ?? null;
  }

  /** Id of the player's own post at court; 0 when he has none. */
  getOwnMinisterID(): number {
    const { playerUid } = CharData;
    return (playerUid && this.getMinisterDataByPlayerUID(playerUid)?.id) || 0;
  }

  isKing(): boolean {
    return this.getOwnMinisterID() === posts()[0]?.id;
  }

  getKingPlayerUid(): number {
    return this.m_mapData.get(posts()[0]?.id)?.playerUID ?? 0;
  }

  /** Whether the player's own post at court entitles him to fill the post `post`. */
  isPower(post: number): boolean {
    const row = TemplateReader.getTemplateById(TemplateReader.MINISTER, this.getOwnMinisterID());
    return splitList(row?.power).map(Number).includes(post);
  }

  /**
   * Whether the player may appoint this person: not himself, and not the holder of a post that the player may not fill.
   */
  mayAppoint(uid: number): boolean {
    const heldPost = this.getMinisterDataByPlayerUID(uid)?.id;
    return uid !== CharData.playerUid && (!heldPost || this.isPower(heldPost));
  }

  /** Whether a post at court is vacant and no longer locked after its last change. */
  getIsIdleMinister(): boolean {
    // The server's time, as in `lastOperTime`.
    const before = TimeUtil.curStimeStamp - numberSetting(Setting.POST_LOCKED);
    return [...this.m_mapData.values()].some(({ playerUID, lastOperTime }) => !playerUID && lastOperTime <= before);
  }
}
