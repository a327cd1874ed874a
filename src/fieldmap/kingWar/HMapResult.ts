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
import { Proto } from '../../proto/Proto';
import { CrossServerLogic } from '../../pvp/CrossServerLogic';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { ResouMapData } from '../ResouMapData';
import type { ScoreInfo } from '../ScoreInfo';
import { Family, serverFlag } from '../sides';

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
/**
 * Pages of the controller `c1`: result of the first evening of a war between legions, final result, and the new king.
 */
const RESULT_PAGE = 0;
const FINAL_PAGE = 1;
const KING_PAGE = 2;
/** Pages of the controller `type`, which selects the kind of flag. */
const FOUR_SERVERS_FLAG = 0;
const NO_FLAG = 2;
const SIDE_FLAG = 3;

interface Faction {
  name: string;
  flag: string;
  /** Uid of the legion; 0 if the faction is a server, because the number of a server can equal the uid of a legion. */
  legion: number;
  page: number;
}

/** Result of the king war. Closing the window leaves the map. */
export class HMapResult extends QF_Dialog<'AcEvent/Dynasty_end'> {
  infoArr: ScoreInfo[] = [];
  curIdx = -1;
  isA = false;

  constructor() {
    super('AcEvent/Dynasty_end');
    const { view } = this;
    view.getChild('btn_out').onClick(this, this.closeInterface);
    view.getChild('btn_next').onClick(this, this.refreshRst);
    view.getChild('btn_data').onClick(this, this.openData);
    view.getChild('brn_rank').onClick(this, this.openAward);
  }

  private openData(): void {
    const isEnd = this.view.getController('c1').selectedIndex !== RESULT_PAGE;
    openPanel(PanelManageIdx.HMAP_SHOW_SCOREDETAIL, { showType: 0, isRst: true, isEnd });
  }

  private openAward(): void {
    const { family } = this;
    // In a war between servers, this window already shows the ranking, so the button opens only the rewards.
    if (family > Family.KING_WAR) openPanel(PanelManageIdx.DYNASTY_RANKING_REWARD, { param: `type_${family - 1}` });
    else openPanel(PanelManageIdx.DYNASTY_RANKING, { param: 'LastRanking' });
  }

  private get family(): Family {
    return ResouMapData.inst.getMapType();
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const isOfLegions = this.family <= Family.KING_WAR;
    this.view.setPage('scope', isOfLegions ? 0 : this.family - 1);
    this.view.setPage('c1', isOfLegions ? Math.max(0, Number(record?.tab) - 1) : FINAL_PAGE);
    this.showScores();
    this.showRankButton();
    // Points may still arrive after this window has opened: the last ones of the war or, after a reconnect, all of
    // them.
    GameEventManager.onMsg(Proto.API.ProtoFactionKing_FactionKingScoreInfoReq, this, this.showScores);
    GameEventManager.on(GameEventType.DYNASTY_LOGIC_UPDATE, this, this.showRankButton);
    return true;
  }

  /**
   * Shows the button for the ranking. In a war of legions it appears only when the throne has been won: on the first
   * evening the ranking is still that of the previous war.
   */
  private showRankButton(): void {
    const isFinal = this.view.getController('c1').selectedIndex !== RESULT_PAGE;
    const hasPlaces = isFinal && DynastyLogic.inst.m_data.aryLastGroup.some(({ lastRank }) => lastRank > 0);
    this.view.getChild('brn_rank').visible = hasPlaces || this.family > Family.KING_WAR;
  }

  private showScores(): void {
    this.infoArr = ResouMapData.getFactionScoreInfoArr();
    this.refreshUI();
    if (this.view.getController('c1').selectedIndex === KING_PAGE) this.refreshRst();
  }

  private refreshUI(): void {
    this.curIdx = -1;
    for (let place = 0; place < PLACE_COUNT; place++) {
      const info = this.infoArr[place];
      this.refComRank(place, info);
      if (!info || info.factionUid !== ResouMapData.MyFactionUid()) continue;
      this.curIdx = place;
      this.isA = info.groupId === 1;
    }
    this.view.getChild('text_paiming').text = this.ownPlace();
  }

  private ownPlace(): string {
    const { curIdx } = this;
    if (CrossServerLogic.inst.isCrossService()) return TemplateReader.getLanguageById2(PLACE_TEXT, curIdx + 1);
    if (curIdx < 0) return '';
    if (this.view.getController('c1').selectedIndex !== RESULT_PAGE)
      return TemplateReader.getLanguageById(this.isA ? THRONE_GROUP_TEXT : SECOND_GROUP_TEXT);
    return TemplateReader.getLanguageById(curIdx < 2 ? TO_THRONE_TEXT : TO_SECOND_TEXT);
  }

  private factionOf({ factionUid: uid }: ScoreInfo): Faction | null {
    if (this.family <= Family.KING_WAR) {
      const legion = LegionData.getLegionSimpleInfo(uid);
      return legion
        ? {
            name: `${ComFunConfig.getFormatName(legion.strIconName, '')}\n${legion.strName}`,
            flag: legion.strFlagInfo,
            legion: uid,
            page: SIDE_FLAG,
          }
        : null;
    }
    const name = CrossServerLogic.inst.getServiceName(uid);
    const area = [...ResouMapData.getBirthStatus().values()].find(({ factionUid }) => factionUid === uid);
    const flag = serverFlag(this.family, area?.id ?? 0, uid);
    if (!flag) return null;
    return { name, flag, legion: 0, page: this.family === Family.SEASON ? SIDE_FLAG : FOUR_SERVERS_FLAG };
  }

  private refComRank(place: number, info: ScoreInfo | undefined): void {
    const row = this.view.getChild(`com_rank${(place + 1) as 1}`) as UiOf<'AcEvent/dynasty_place'>;
    const faction = info ? this.factionOf(info) : null;
    const slot = row.getChild('com_slot');
    row.setPage('rank', place);
    row.setPage('rankType', info && info.factionUid === ResouMapData.MyFactionUid() ? 1 : 0);
    row.setPage('c_State', info ? 0 : 1);
    slot.setPage('type', faction?.page ?? NO_FLAG);
    slot.visible = !!faction;
    row.getChild('textname').text = faction?.name ?? '';
    row.getChild('textpower').text = info ? ComFunConfig.frameValue2(info.ownScore) : '';
    if (faction) LegionLogic.updateLeginFlag(slot, faction.flag, false, faction.legion);
  }

  /** Shows the new king. Without a winner, the page stays empty. */
  private refreshRst(): void {
    const { view, curIdx } = this;
    view.setPage('c1', KING_PAGE);
    view.getChild('text_paiming').text =
      curIdx < 0 ? '' : TemplateReader.getLanguageById2(FINAL_PLACE_TEXT, curIdx + (this.isA ? 1 : PLACE_COUNT + 1));
    const [first] = ResouMapData.getFactionScoreInfoArr(1);
    const legion = first ? LegionData.getLegionSimpleInfo(first.factionUid) : null;
    const leader = legion ? ResouMapData.ScoreInfoMap.get(legion.nUID)?.get(legion.leaderUid) : null;
    view.getChild('text_king').text = leader?.playerName || legion?.leaderName || '';
    view.getChild('text_legion').text = legion ? ComFunConfig.getFormatName(legion.strIconName, legion.strName) : '';
    const flag = view.getChild('btn_legion');
    flag.visible = !!legion;
    if (legion) {
      LegionLogic.updateLeginFlag(flag, legion.strFlagInfo, false, legion.nUID);
      flag.setPage('type', 1);
    }
    // A leader without points is not in the scores. His picture then comes from the office at court that he gets when
    // he is crowned.
    const post = legion && MinisterLogic.inst.getMinisterDataByPlayerUID(legion.leaderUid);
    const head = leader?.playerIcon || Number(post?.playerHeadInfo.split(':')[0]);
    const figure = view.getChild('lod_player');
    if (head) ComFunConfig.createHeroSpineAni(figure, null, head);
    else clearHeroPortrait(figure);
  }

  override onHide(): void {
    super.onHide();
    if (ManageBasis.SceneManage.CurrSceneID !== SceneType.HEGEMONY) return;
    ManageBasis.SceneManage.ComeBackScene(Callback.of(null, offerPowers));
  }
}

/** Opens the window in which a new king can activate the powers of his court. */
function offerPowers(): void {
  if (PalaceData.inst.checkMinisterPowerBtn())
    timer.once(MS_UNTIL_POWERS, null, () => openPanel(PanelManageIdx.MINISTER_ACTIVITE_WND));
}
