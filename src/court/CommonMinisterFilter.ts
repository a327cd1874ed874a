import {
  sendGetRankMinisterInfo,
  sendGetRankInfo,
  sendGetRankSearchMinisterInfo,
  sendGetRankSearchInfo,
} from '../activity/rankings/rankingRequests';
import { ActivityRankData } from '../activity/ActivityRankData';
import type { ActivityRankItem } from '../activity/ActivityRankItem';
import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { keepRows } from '../core/keepRows';
import { LanguageConfig } from '../core/LanguageConfig';
import { ManageBasis } from '../core/ManageBasis';
import { postName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { NO_ANSWER, Requests } from '../core/Requests';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { LegionData } from '../legion/LegionData';
import { LegionLogic } from '../legion/LegionLogic';
import type { LegionMemberData } from '../legion/LegionMemberData';
import { givePost, takePostAway } from '../legion/changePost';
import { type Direction, type MemberKey, memberOrder, sortPage } from '../legion/memberOrder';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import type { Messages } from '../generated/proto/messages';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import type { CommonMinisterFilterParam } from './CommonMinisterFilterParam';
import { MinisterLogic } from './MinisterLogic';
import { CommonMinister } from './palace/CommonMinister';
import { titleOf } from './palace/posts';
import { powerRow } from './palace/powers';

type Row = UiOf<'Common/set_player_row'>;

const COLUMNS = { com_job: 'job', com_level: 'lv', com_power: 'pt', com_contribute: 'gx' } as const;
const COLUMN_NAMES = Object.keys(COLUMNS) as (keyof typeof COLUMNS)[];
const POWER_RANKING = 101;
const MOST_CANDIDATES = 30;
const A_NAME_TEXT = 601455;
const NOBODY_FOUND_TEXT = 601497;
const NO_POST_TEXT = 601498;
const POWER_TEXT = 105756;
const HIGHEST_POWER_TEXT = 105757;
const E = GameEventType;
const CHANGE_JOB = Proto.API.ProtoFaction_FactionChangeJobReq;

/** Button beside a candidate. The UI controller "my" shows the layout with this number. */
enum PostButton {
  APPOINT,
  DISMISS,
  NONE,
}

/** Which candidates the window lists. The UI controller "type" shows the layout with this number. */
enum Kind {
  MEMBERS,
  PLAYERS,
  PLAYERS_WITH_POWERS,
}

/**
 * Window that selects the player who gets a post. The buttons beside a player give him the post or take it away.
 * - For a legion post, the window lists the members of the legion (`updateMembers`, `drawMember`). It closes when the
 *   post has got another holder.
 * - For a post at court, it lists the strongest players (`drawCandidate`), whom `requestCandidates` requests. The
 *   player can also search for a name.
 */
export class CommonMinisterFilter extends QF_Window<'Common/win_set_player'> {
  private post!: CommonMinisterFilterParam;
  private kind = Kind.MEMBERS;
  private members: LegionMemberData[] = [];
  private sortKeys: Partial<Record<MemberKey, Direction>> = {};
  private strongestPlayers = new ActivityRankData();
  private searchResult: ActivityRankData | null = null;

  constructor() {
    super('Common/win_set_player');
    const { view } = this;
    const list = view.getChild('lis_player');
    list.setVirtual();
    list.setRenderer(this, this.drawRow);
    for (const name of COLUMN_NAMES) view.getChild(name).onClick(this, this.sortBy, [name]);
    const input = view.getChild('text_input').getChild('title');
    input.maxLength = LanguageConfig.PLAYER_NAME_LENGTH_MAX;
    input.prompt = TemplateReader.getLanguageById(A_NAME_TEXT);
    view.getChild('btn_search').onClick(this, this.search);
  }

  /** Lists the players who can get the post: members of the legion, or for a post at court the strongest players. */
  override onDisplay(record: CommonMinisterFilterParam): boolean {
    super.onDisplay(record);
    this.post = record;
    this.clearCandidates();
    const isForCourt = isCourtPost(record);
    this.kind = isForCourt ? kindForCourt() : Kind.MEMBERS;
    this.view.setPage('type', this.kind);
    this.update();
    if (isForCourt) this.requestCandidates();
    else {
      GameEventManager.onMsg(CHANGE_JOB, this, this.closeWithProfile);
      GameEventManager.on(E.LEGION_MEMBER, this, this.membersChanged);
      GameEventManager.on(E.REQUEST_FAILED, this, this.requestFailed);
      GameEventManager.on(E.LEGION_EXIT, this, this.closeWithPopups);
    }
    return true;
  }

  /** Removes the candidates, the search and the sort order of the previous opening. */
  private clearCandidates(): void {
    this.sortKeys = {};
    this.members = [];
    this.strongestPlayers = new ActivityRankData();
    this.searchResult = null;
    // Empty the list first: changing the page of the controller "type" resizes the list, which would otherwise draw the
    // rows of the previous opening.
    this.view.getChild('lis_player').numItems = 0;
    this.view.getChild('text_input').title = '';
    for (const name of COLUMN_NAMES) this.view.getChild(name).setPage('status', sortPage());
  }

  /** While the connection was lost, posts may have got new holders: reload the members. */
  override socketReconnect(): void {
    if (this.kind === Kind.MEMBERS) LegionLogic.sendGetMember();
  }

  private update(): void {
    if (this.kind === Kind.MEMBERS) this.updateMembers();
    this.view.getChild('lis_player').numItems =
      this.kind === Kind.MEMBERS ? this.members.length : this.candidates.length;
  }

  private drawRow(index: number, item: Row): void {
    item.setPage('type', this.kind);
    item.setPage('row', index % 2);
    for (const name of ['com_userhead', 'btn_set', 'btn_noset'] as const) item.getChild(name).offAll(this);
    if (this.kind === Kind.MEMBERS) this.drawMember(this.members[index], item);
    else this.drawCandidate(this.candidates[index], item);
  }

  private drawHead(item: Row, uid: number, head: string): void {
    const button = item.getChild('com_userhead');
    PlayerHeadFrameLogic.showHeadOf(button, head);
    button.onClick(this, () => openPanel(PanelManageIdx.COMMON_PLAYER_INFORMATION, { uid }));
  }

  // Candidates for posts at court

  private get candidates(): ActivityRankItem[] {
    return (this.searchResult ?? this.strongestPlayers).aryRank;
  }

  /**
   * Requests the strongest players. If the powers of the court are unlocked, a separate ranking also says how far each
   * player has raised the power of this post.
   */
  private requestCandidates(): void {
    const { ministerID } = this.post;
    // Replies to requests of other windows arrive as the same events, so listen only to the ranking that this post
    // needs.
    if (this.kind === Kind.PLAYERS_WITH_POWERS) {
      GameEventManager.on(E.ACTIVITY_RANK_MINISTER, this, ({ rank }) => this.showRanking(rank));
      GameEventManager.on(E.ACTIVITY_RANK_MINISTER_SEARCH, this, ({ rank }) => this.showFound(rank));
      sendGetRankMinisterInfo(ministerID);
    } else {
      GameEventManager.on(
        E.ACTIVITY_RANK,
        this,
        ({ rankType, rank }) => rankType === POWER_RANKING && this.showRanking(rank),
      );
      GameEventManager.on(E.ACTIVITY_RANK_SEARCH, this, ({ rank }) => this.showFound(rank));
      sendGetRankInfo(POWER_RANKING, MOST_CANDIDATES, ManageBasis.CrossServerLogic.getOwnServiceID());
    }
    GameEventManager.on(E.MINISTER_LOGIC_UPDATE, this, this.update);
  }

  private showRanking(rank: Messages['ProtoActivity.TemplateRanks'] | undefined): void {
    if (!rank) return;
    this.strongestPlayers = new ActivityRankData().init(rank);
    this.update();
    this.view.getChild('lis_player').scrollToView(0);
  }

  private showFound(rank: Messages['ProtoActivity.TemplateRanks'] | undefined): void {
    if (!rank?.templateRank.length) {
      prompt(NOBODY_FOUND_TEXT);
      return;
    }
    this.searchResult = new ActivityRankData().init(rank);
    this.update();
    this.view.getChild('lis_player').scrollToView(0);
  }

  private search(): void {
    const name = this.view.getChild('text_input').title;
    this.searchResult = null;
    if (!name) this.update();
    else if (this.kind === Kind.PLAYERS_WITH_POWERS) sendGetRankSearchMinisterInfo(this.post.ministerID, name);
    else sendGetRankSearchInfo(name);
  }

  /** Shows a player with his present post at court, and the button that appoints or dismisses him. */
  private drawCandidate(candidate: ActivityRankItem, item: Row): void {
    const { uid, level, head, name, strength, postPowerLevel } = readCandidate(candidate);
    item.name = `lord_${uid}`;
    const heldPost = MinisterLogic.inst.getMinisterDataByPlayerUID(uid)?.id;
    const appointOrDismiss = this.courtButton(uid, heldPost);
    item.setPage('my', appointOrDismiss);
    this.drawHead(item, uid, head);
    item.getChild('text_name').text = name;
    item.getChild('text_power').text = strength;
    item.getChild('text_level').text = String(level);
    item.getChild('text_minister').text =
      (heldPost && titleOf(heldPost)) || TemplateReader.getLanguageById(NO_POST_TEXT);
    item.getChild('text_minister_power').text = powerText(postPowerLevel);
    // `onClickSet` dismisses the player if he holds the post, and appoints him otherwise.
    for (const button of ['btn_set', 'btn_noset'] as const)
      item.getChild(button).onClick(this, () => CommonMinister.onClickSet(this.post.ministerID, uid, name, level));
  }

  private courtButton(uid: number, heldPost: number | undefined): PostButton {
    if (!MinisterLogic.inst.mayAppoint(uid)) return PostButton.NONE;
    return heldPost === this.post.ministerID ? PostButton.DISMISS : PostButton.APPOINT;
  }

  // Candidates for legion posts

  /**
   * Whether the post has got another holder since this window opened. An appointment now would remove the new holder
   * although the player has never seen him.
   */
  private get hasNewHolder(): boolean {
    const { changeUid, changeJob, changeJobType, changeJobSite } = this.post;
    const holder = LegionData.holderOf(changeJob, changeJobType, changeJobSite);
    return !!holder && holder.m_nUID !== changeUid;
  }

  private membersChanged(): void {
    // While the player's own request is pending, the new holder is the one whom he has chosen: don't report a conflict.
    if (!this.hasNewHolder || Requests.isOpen(CHANGE_JOB)) return this.update();
    prompt(Text.POST_CHANGED);
    this.closeWithProfile();
  }

  /**
   * The server has refused the appointment and shown the reason. Close the window if another player has got the post.
   */
  private requestFailed(code: number, errno: number): void {
    if (code === CHANGE_JOB && errno !== NO_ANSWER && this.hasNewHolder) this.closeWithProfile();
  }

  private updateMembers(): void {
    const sorted = [...LegionData.inst.m_aryMember].sort(memberOrder(this.sortKeys, this.post.changeUid));
    this.members = keepRows(this.members, sorted, ({ m_nUID }) => m_nUID);
  }

  /** Sorts by a column: the first tap sorts ascending, the second descending. */
  private sortBy(chosen: keyof typeof COLUMNS): void {
    const direction: Direction = this.sortKeys[COLUMNS[chosen]] === 1 ? -1 : 1;
    for (const name of COLUMN_NAMES)
      this.view.getChild(name).setPage('status', sortPage(name === chosen ? direction : 0));
    this.sortKeys = { [COLUMNS[chosen]]: direction };
    this.members = [];
    this.update();
  }

  private legionButton(member: LegionMemberData): PostButton {
    const hasLeft = !LegionData.inst.m_aryMember.includes(member);
    if (hasLeft || member.m_nUID === CharData.playerUid) return PostButton.NONE;
    return member.m_nUID === this.post.changeUid ? PostButton.DISMISS : PostButton.APPOINT;
  }

  /**
   * Shows a member of the legion, and the button that gives him the post (`btn_set`) or takes it away (`btn_noset`).
   */
  private drawMember(member: LegionMemberData, item: Row): void {
    const { m_nUID: uid } = member;
    item.name = `member_${uid}`;
    const appointOrDismiss = this.legionButton(member);
    item.setPage('my', appointOrDismiss);
    this.drawHead(item, uid, member.m_strHead);
    item.getChild('text_name').text = member.m_strName;
    item.getChild('text_job').text = postName(member.m_nJob);
    item.getChild('text_level').text = String(member.m_nLevel);
    item.getChild('text_power').text = ComFunConfig.frameValue2(member.m_nPower);
    item.getChild('text_contribute').text = String(member.m_nLegionMoney);
    item.getChild('btn_set').onClick(this, () => givePost(member, this.post));
    item.getChild('btn_noset').onClick(this, () => takePostAway(member, this.post));
  }

  private closeWithProfile(): void {
    ManageBasis.PanelManage.hidePanel(PanelManageIdx.COMMON_PLAYER_INFORMATION);
    this.closeInterface();
  }
}

/** Whether the post is one at court. For a legion post, `changeJob` is its id. */
const isCourtPost = ({ ministerID, changeJob }: CommonMinisterFilterParam) => ministerID > 0 && !changeJob;

/**
 * Reads an entry of the ranking of the strongest players. `postPowerLevel` is the level that the player has reached in
 * the power of the post.
 */
function readCandidate({ playerUID, lv, strPlayerHead, aryParam, addData }: ActivityRankItem) {
  const [name, strength] = aryParam;
  return { uid: playerUID, level: lv, head: strPlayerHead, name, strength, postPowerLevel: Number(addData) };
}

function kindForCourt(): Kind {
  const hasPowers = FunctionManage.inst.IsOpen(FunctionManageIdx.PALACE_MINISTER_INFORATION);
  return hasPowers ? Kind.PLAYERS_WITH_POWERS : Kind.PLAYERS;
}

/**
 * Text with the level that a candidate has reached in the power of a post at court. `levelId` is the row id of that
 * level. A candidate who has not unlocked the powers yet has 0.
 */
function powerText(levelId: number): string {
  const hasUnlockedPowers = levelId > 0;
  if (!hasUnlockedPowers) {
    const unlockLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.PALACE_MINISTER_INFORATION);
    return TemplateReader.getLanguageById2(Text.OPENS_AT_LEVEL, unlockLevel);
  }
  const { name: nameAndLevel = '', grade = 0, star = 0 } = powerRow(levelId) ?? {};
  // `nameAndLevel` is, for example, "Crown+3".
  const [powerName] = nameAndLevel.split('+');
  const isHighest = !powerRow(levelId + 1);
  return isHighest
    ? TemplateReader.getLanguageById2(HIGHEST_POWER_TEXT, powerName, grade)
    : TemplateReader.getLanguageById2(POWER_TEXT, powerName, grade, star);
}
