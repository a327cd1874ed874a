import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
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
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/season/CrossServerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ResouMapData } from '../ResouMapData';
import type { ScoreInfo } from '../ScoreInfo';
import { Family } from '../sides';
import { showNewKing, drawPlace, THRONE_GROUP } from './resultParts';

/**
 * Milliseconds from the return to the previous scene until the window opens in which a new king activates the powers of
 * his court.
 */
const MS_UNTIL_POWERS = 200;
const PLACE_COUNT = 4;
const PLACE_TEXT = 601737;
const WAS_IN_THRONE_GROUP_TEXT = 601515;
const WAS_IN_SECOND_GROUP_TEXT = 601516;
const GOES_TO_SECOND_GROUP_TEXT = 601518;
const GOES_TO_THRONE_GROUP_TEXT = 601519;
const FINAL_PLACE_TEXT = 601520;

/** Pages of the controller `c1`. */
enum ResultPage {
  /** After the first evening of a war of legions. */
  FIRST_EVENING,
  /** After the second evening, or after a war between servers. */
  FINAL,
  KING,
}

/** Kinds of wars: page of the controller `scope`, and name of the rewards, which only wars between servers have. */
const WARS: Record<Family, { page: number; rewards: string }> = {
  [Family.TREASURE]: { page: 0, rewards: '' },
  [Family.KING_WAR]: { page: 0, rewards: '' },
  [Family.SEASON]: { page: 1, rewards: 'type_1' },
  [Family.FOUR_SERVERS]: { page: 2, rewards: 'type_2' },
};

/**
 * Window with the result of a king war, which opens when the battle is over. Closing it leaves the map.
 *
 * Four sides fight on each map. A war between servers has only one battle. A war of legions lasts two evenings: after the
 * first one, the best two legions of each map go to the group that fights for the throne, the others to a second group. After
 * the second evening, a tap on `btn_next` shows the new king.
 */
export class HMapResult extends QF_Dialog<'AcEvent/Dynasty_end'> {
  /** The four sides, highest points first. */
  infoArr: ScoreInfo[] = [];
  /** Place of the player's side on its map, from 0; -1 if it has none. */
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
    this.view.setPage('scope', WARS[this.family].page);
    const isSecondEvening = record?.tab === 2;
    const isFinal = this.isWarOfServers || isSecondEvening;
    this.view.setPage('c1', isFinal ? ResultPage.FINAL : ResultPage.FIRST_EVENING);
    this.refreshUI();
    this.showRankButton();
    // Points may still arrive after this window has opened: the last ones of the war or, after a reconnect, all of
    // them.
    GameEventManager.onMsg(Proto.API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.refreshUI);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.showRankButton);
    return true;
  }

  /** Shows the four sides by their points, what the player's side has reached, and on the last page the new king. */
  private refreshUI(): void {
    const { view } = this;
    this.infoArr = ResouMapData.getFactionScoreInfoArr();
    for (let place = 0; place < PLACE_COUNT; place++) this.refComRank(place);

    const ownUid = ResouMapData.MyFactionUid();
    this.curIdx = this.infoArr.slice(0, PLACE_COUNT).findIndex(({ factionUid }) => factionUid === ownUid);
    this.isA = this.infoArr[this.curIdx]?.groupId === THRONE_GROUP;
    view.getChild('text_paiming').text = this.ownResult;
    if (this.page === ResultPage.KING) showNewKing(view);
  }

  private refComRank(place: number): void {
    const row = this.view.getChild(`com_rank${(place + 1) as 1}`) as UiOf<'AcEvent/dynasty_place'>;
    drawPlace(row, place, this.infoArr[place]);
  }

  /** What the player's side has reached. */
  private get ownResult(): string {
    const { curIdx: placeOnMap, isA: isInThroneGroup } = this;
    // In a season (a contest of four servers), all wars are between servers.
    const isSeason = CrossServerLogic.inst.isCrossService();
    if (isSeason) return TemplateReader.getLanguageById2(PLACE_TEXT, placeOnMap + 1);
    if (placeOnMap < 0) return '';
    switch (this.page) {
      case ResultPage.FIRST_EVENING: {
        const goesToThroneGroup = placeOnMap < 2;
        return TemplateReader.getLanguageById(
          goesToThroneGroup ? GOES_TO_THRONE_GROUP_TEXT : GOES_TO_SECOND_GROUP_TEXT,
        );
      }
      case ResultPage.FINAL:
        return TemplateReader.getLanguageById(isInThroneGroup ? WAS_IN_THRONE_GROUP_TEXT : WAS_IN_SECOND_GROUP_TEXT);
      case ResultPage.KING: {
        // The legions that fought for the throne have the places 1 to 4. The places of the second group follow.
        const placesBefore = isInThroneGroup ? 0 : PLACE_COUNT;
        return TemplateReader.getLanguageById2(FINAL_PLACE_TEXT, placesBefore + placeOnMap + 1);
      }
    }
  }

  /** Called by the button `btn_next`: shows the new king, and the final place of the player's legion. */
  private refreshRst(): void {
    this.view.setPage('c1', ResultPage.KING);
    this.refreshUI();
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

  /** Opens the points of all players. */
  private openData(): void {
    const isEnd = this.page !== ResultPage.FIRST_EVENING;
    openPanel(PanelManageIdx.HMAP_SHOW_SCOREDETAIL, { showType: 0, isRst: true, isEnd });
  }

  /** Opens the ranking. After a war between servers, this window already shows it, so only the rewards open. */
  private openAward(): void {
    const { rewards } = WARS[this.family];
    if (rewards) openPanel(PanelManageIdx.DYNASTY_RANKING_REWARD, { param: rewards });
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
