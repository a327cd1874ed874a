import type { ComPublicData } from '../../core/ComPublicData';
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { clearHeroPortrait } from '../../core/heroPortrait';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import { DynastyLogic } from '../../court/DynastyLogic';
import { PalaceData } from '../../court/PalaceData';
import { Callback } from '../../engine/Callback';
import { timer } from '../../engine/Timers';
import type { UiOf } from '../../engine/ui/UiComponent';
import { MinisterLogic } from '../../court/MinisterLogic';
import { LegionData } from '../../legion/LegionData';
import { LegionLogic } from '../../legion/LegionLogic';
import { IN_WINDOW } from '../../legion/legionNames';
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ResouMapData } from '../ResouMapData';
import type { ScoreInfo } from '../ScoreInfo';
import { Family, serverFlag } from '../sides';

// Result of a king war, which opens when the battle is over. Four sides fight on each map. In a war between servers,
// this result is final.
//
// A war of legions lasts two evenings. After the first one, the best two legions of each map go to the group that
// fights for the throne (group 1), the others to the second group. After the second evening, a tap on the button
// `btn_next` shows the new king (`refreshRst`): the leader of the legion that has won in group 1. Closing the window
// leaves the map.

/**
 * Milliseconds from the return to the previous scene until the window opens in which a new king activates the powers of
 * his court.
 */
const MS_UNTIL_POWERS = 200;
const PLACE_COUNT = 4;
const PLACE_TEXT = 601737;
const THRONE_GROUP_TEXT = 601515;
const SECOND_GROUP_TEXT = 601516;
const TO_SECOND_TEXT = 601518;
const TO_THRONE_TEXT = 601519;
const FINAL_PLACE_TEXT = 601520;
/** Pages of the controller `c1`. `FINAL`: after the second evening, or after a war between servers. */
enum ResultPage {
  FIRST_EVENING,
  FINAL,
  KING,
}
/** Pages of the controller `scope`. */
const SCOPE_PAGES: Record<Family, number> = {
  [Family.TREASURE]: 0,
  [Family.KING_WAR]: 0,
  [Family.SEASON]: 1,
  [Family.FOUR_SERVERS]: 2,
};
/** Number of the group of legions that fights for the throne. */
const THRONE_GROUP = 1;

/** Pages of the controller `type`, which selects the kind of flag. */
enum FlagPage {
  FOUR_SERVERS,
  KING,
  NONE,
  SIDE,
}

interface Faction {
  name: string;
  flag: string;
  /** Uid of the legion; 0 if the faction is a server, because the number of a server can equal the uid of a legion. */
  legion: number;
  page: FlagPage;
}

/** Window with the result of a king war. `refreshUI` sets its fields, which the texts about the player's side need. */
export class HMapResult extends QF_Dialog<'AcEvent/Dynasty_end'> {
  /** The four sides, highest points first. */
  infoArr: ScoreInfo[] = [];
  /** Place of the player's side in its group, from 0; -1 if it has none. */
  curIdx = -1;
  /** Whether the player's side is in the group that fights for the throne. */
  isA = false;

  constructor() {
    super('AcEvent/Dynasty_end');
    const { view } = this;
    view.getChild('btn_out').onClick(this, this.closeInterface);
    view.getChild('btn_next').onClick(this, this.refreshRst);
    view.getChild('btn_data').onClick(this, this.openData);
    view.getChild('brn_rank').onClick(this, this.openAward);
  }

  private get family(): Family {
    return ResouMapData.inst.getMapType();
  }

  /** Whether servers have fought against each other. In other wars, legions did. */
  private get isWarOfServers(): boolean {
    return this.family > Family.KING_WAR;
  }

  private get page(): ResultPage {
    return this.view.getController('c1').selectedIndex;
  }

  /** Shows the result of the war. `tab`: the evening of a war of legions, 1 or 2. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.view.setPage('scope', SCOPE_PAGES[this.family]);
    // The result of a war between servers is always final.
    const pageOfEvening = record?.tab ? record.tab - 1 : ResultPage.FIRST_EVENING;
    this.view.setPage('c1', this.isWarOfServers ? ResultPage.FINAL : pageOfEvening);
    this.refreshUI();
    this.showRankButton();
    // Points may still arrive after this window has opened: the last ones of the war or, after a reconnect, all of
    // them.
    GameEventManager.onMsg(Proto.API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.refreshUI);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.showRankButton);
    return true;
  }

  /** Shows the four sides by their points, and what the player's side has reached. */
  private refreshUI(): void {
    this.infoArr = ResouMapData.getFactionScoreInfoArr();
    // Draws each place of the ranking.
    for (let place = 0; place < PLACE_COUNT; place++) this.refComRank(place, this.infoArr[place]);

    // The texts about the result need the place of the player's side, and whether its group fights for the throne.
    const ownUid = ResouMapData.MyFactionUid();
    const ownPlace = this.infoArr.slice(0, PLACE_COUNT).findIndex(({ factionUid }) => factionUid === ownUid);
    this.curIdx = ownPlace;
    const fightsForThrone = this.infoArr[ownPlace]?.groupId === THRONE_GROUP;
    this.isA = fightsForThrone;
    this.view.getChild('text_paiming').text = this.resultText();
    const isKingShown = this.page === ResultPage.KING;
    if (isKingShown) this.refreshRst();
  }

  /** Draws a place of the ranking: the side that has reached it, and its points. */
  private refComRank(place: number, side: ScoreInfo | undefined): void {
    const row = this.view.getChild(`com_rank${(place + 1) as 1}`) as UiOf<'AcEvent/dynasty_place'>;
    const faction = side ? this.factionOf(side) : null;
    const isOwnSide = side?.factionUid === ResouMapData.MyFactionUid();
    const slot = row.getChild('com_slot');
    row.setPage('rank', place);
    row.setPage('rankType', isOwnSide);
    row.setPage('c_State', !side);
    slot.setPage('type', faction?.page ?? FlagPage.NONE);
    slot.visible = !!faction;
    row.getChild('textname').text = faction?.name ?? '';
    row.getChild('textpower').text = side ? ComFunConfig.frameValue2(side.ownScore) : '';
    if (faction) LegionLogic.updateLeginFlag(slot, faction.flag, IN_WINDOW, faction.legion);
  }

  /** Name and flag of a side: a legion, or a server in a war between servers. */
  private factionOf({ factionUid: uid }: ScoreInfo): Faction | null {
    if (!this.isWarOfServers) {
      const legion = LegionData.getLegionSimpleInfo(uid);
      if (!legion) return null;
      const shortName = ComFunConfig.getFormatName(legion.strIconName, '');
      return { name: `${shortName}\n${legion.strName}`, flag: legion.strFlagInfo, legion: uid, page: FlagPage.SIDE };
    }
    const server = uid;
    const name = CrossServerLogic.inst.getServiceName(server);
    const startArea = [...ResouMapData.getBirthStatus().values()].find(({ factionUid }) => factionUid === server);
    const flag = serverFlag(this.family, startArea?.id ?? 0, server);
    if (!flag) return null;
    return { name, flag, legion: 0, page: this.family === Family.SEASON ? FlagPage.SIDE : FlagPage.FOUR_SERVERS };
  }

  /**
   * What the player's side has reached. The best two legions of the first evening fight for the throne on the second.
   */
  private resultText(): string {
    const { curIdx: place } = this;
    if (CrossServerLogic.inst.isCrossService()) return TemplateReader.getLanguageById2(PLACE_TEXT, place + 1);
    if (place < 0) return '';
    const isFirstEvening = this.page === ResultPage.FIRST_EVENING;
    if (isFirstEvening) return TemplateReader.getLanguageById(place < 2 ? TO_THRONE_TEXT : TO_SECOND_TEXT);
    return TemplateReader.getLanguageById(this.isA ? THRONE_GROUP_TEXT : SECOND_GROUP_TEXT);
  }

  /**
   * Shows the button for the ranking. In a war of legions it appears only when the throne has been won: on the first
   * evening the ranking is still that of the previous war.
   */
  private showRankButton(): void {
    const isFinal = this.page !== ResultPage.FIRST_EVENING;
    const hasPlaces = isFinal && DynastyLogic.inst.m_data.aryLastGroup.some(({ lastRank }) => lastRank > 0);
    this.view.getChild('brn_rank').visible = hasPlaces || this.isWarOfServers;
  }

  /** Shows the new king, and the final place of the player's legion. Without a winner, the page stays empty. */
  private refreshRst(): void {
    const { view } = this;
    view.setPage('c1', ResultPage.KING);
    // The four legions that fought for the throne have the places 1 to 4. The places of the second group follow.
    const placeInGroup = this.curIdx + 1;
    const place = this.isA ? placeInGroup : PLACE_COUNT + placeInGroup;
    view.getChild('text_paiming').text =
      placeInGroup > 0 ? TemplateReader.getLanguageById2(FINAL_PLACE_TEXT, place) : '';

    const [winner] = ResouMapData.getFactionScoreInfoArr(THRONE_GROUP);
    const legion = winner ? LegionData.getLegionSimpleInfo(winner.factionUid) : null;

    // The leader of the winning legion is the new king. A leader without points is not in the scores.
    const scores = legion ? ResouMapData.ScoreInfoMap.get(legion.nUID)?.get(legion.leaderUid) : null;
    view.getChild('text_king').text = scores?.playerName || legion?.leaderName || '';
    // A king holds an office at court, whose record has his portrait: "portrait:frame".
    const office = legion && MinisterLogic.inst.getMinisterDataByPlayerUID(legion.leaderUid);
    const portrait = scores?.playerIcon || Number(office?.playerHeadInfo.split(':')[0] ?? 0);
    const figure = view.getChild('lod_player');
    if (portrait) ComFunConfig.createHeroSpineAni(figure, null, portrait);
    else clearHeroPortrait(figure);

    view.getChild('text_legion').text = legion ? ComFunConfig.getFormatName(legion.strIconName, legion.strName) : '';
    const flag = view.getChild('btn_legion');
    flag.visible = !!legion;
    if (!legion) return;
    LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, IN_WINDOW, legion.nUID);
    flag.setPage('type', FlagPage.KING);
  }

  /** Opens the points of all players. */
  private openData(): void {
    const isEnd = this.page !== ResultPage.FIRST_EVENING;
    openPanel(PanelManageIdx.HMAP_SHOW_SCOREDETAIL, { showType: 0, isRst: true, isEnd });
  }

  private openAward(): void {
    const { family } = this;
    // In a war between servers, this window already shows the ranking, so the button opens only the rewards.
    if (this.isWarOfServers) openPanel(PanelManageIdx.DYNASTY_RANKING_REWARD, { param: `type_${family - 1}` });
    else openPanel(PanelManageIdx.DYNASTY_RANKING, { param: 'LastRanking' });
  }

  /** Leaves the map of the king war. A new king can then activate the powers of his court in another window. */
  override onHide(): void {
    super.onHide();
    if (ManageBasis.SceneManage.CurrSceneID !== SceneType.HEGEMONY) return;
    const offerPowers = () => {
      if (PalaceData.inst.checkMinisterPowerBtn())
        timer.once(MS_UNTIL_POWERS, null, () => openPanel(PanelManageIdx.MINISTER_ACTIVITE_WND));
    };
    ManageBasis.SceneManage.ComeBackScene(Callback.of(null, offerPowers));
  }
}
