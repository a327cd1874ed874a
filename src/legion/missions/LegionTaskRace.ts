import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType as E } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitPlaces } from '../../core/splitList';
import type { TableRows } from '../../core/TableRows';
import { TemplateReader } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Dialog } from '../../ui/framework/QF_Dialog';
import { CommonRanking } from '../../ui/widgets/CommonRanking';
import { CommonRankingItem } from '../../ui/widgets/CommonRankingItem';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import { Goal, raceGoals, type RaceGoal } from './raceRules';

const NEXT_RACE_TEXT = 601282;
const STAGE_TEXT = 601284;
const LEFT_IN_RACE_TEXT = 105210;
const UNTIL_NEXT_TEXT = 601286;
const BUTTON_TEXTS: Record<Goal, TextId> = {
  [Goal.CLAIMABLE]: 105189,
  [Goal.CLAIMED]: 105190,
  [Goal.NEXT_RACE]: 105211,
  [Goal.NOT_REACHED]: 105037,
};
const COLUMN_TEXTS: readonly TextId[] = [105113, 105213, 105216, 105637];
const RANKS_SHOWN = 20;

const text = (id: TextId, ...values: unknown[]) => TemplateReader.getLanguageById2(id, ...values);

/** The race between all legions: goals of the current race, and a preview of the next one. */
export class LegionTaskRace extends QF_Dialog<'Legion/LegionTaskRace'> {
  private goals: RaceGoal[] = [];
  private isNext = false;

  constructor() {
    super('Legion/LegionTaskRace');
    const { view } = this;
    const tabs = view.getChild('lst_fun');
    tabs.setRenderer(this, (index: number, item: UiOf<'Legion/mission_tab'>) => {
      item.name = `race_${index}`;
      item.getChild('title').text = index ? text(NEXT_RACE_TEXT) : (this.rowOf(false)?.name ?? '');
    });
    tabs.on('clickitem', this, () => {
      const wasNext = this.isNext;
      this.isNext = tabs.selectedIndex === 1;
      this.update();
      if (this.isNext !== wasNext) list.scrollToView(0);
    });
    const list = view.getChild('lst_content');
    list.setVirtual();
    list.setRenderer(this, this.draw);
    view.getChild('btn_see').onClick(this, () => openPanel(P.COMMON_RANKING, this.ranking));
  }

  private get race() {
    return LegionData.inst.getLegionTaskRace();
  }

  private rowOf(isNext: boolean): TableRows['FACTION_RACE'] | undefined {
    const { m_nRaceID = 0, m_nNoticetRaceID = 0 } = this.race ?? {};
    return TemplateReader.getTemplateById(TemplateReader.FACTION_RACE, isNext ? m_nNoticetRaceID : m_nRaceID);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    const { inst } = LegionData;
    if (inst.m_isTaskRaceShowRedDot) {
      inst.m_isTaskRaceShowRedDot = false;
      GameEventManager.event(E.LEGION_TASK_UPDATE);
    }
    LegionLogic.sendTaskGetRaceRank();
    this.isNext = false;
    this.update();
    GameEventManager.on(E.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    GameEventManager.on(E.LEGION_TASK_UPDATE, this, this.update);
    return true;
  }

  protected override onNewDay(): void {
    LegionLogic.sendTaskGetRaceRank();
  }

  private update(): void {
    const { view, isNext, race } = this;
    const row = this.rowOf(isNext);
    const tabs = view.getChild('lst_fun');
    const rank = LegionData.inst.m_nLegionTaskRaceOwnRanking;
    tabs.numItems = 2;
    tabs.selectedIndex = isNext ? 1 : 0;
    this.goals = row ? raceGoals(TemplateReader.getFactionRaceReward(row.id), isNext ? null : race) : [];
    view.setPage('c_tab', isNext);
    view.getChild('lod_img').url = row ? ResConfig.getLegionTaskItemRaceBg(row.pic) : '';
    view.getChild('text_own_rank').text = text(Text.OWN_RANK, rank || '--');
    view.getChild('text_name').text = row?.name ?? '';
    view.getChild('lst_content').numItems = this.goals.length;
    this.updateTime();
    CommonRanking.updateOpenRanking(this.ranking);
  }

  private updateTime(): void {
    const secondsLeft = Math.max(0, (this.race?.m_nEndTime ?? 0) - CharData.time);
    this.view.getChild('text_tip').text =
      `${ComFunConfig.frameTime(secondsLeft)}\n${text(this.isNext ? UNTIL_NEXT_TEXT : LEFT_IN_RACE_TEXT)}`;
  }

  private draw(index: number, item: UiOf<'Legion/LegionTaskRace.lst_content_item'>): void {
    const goal = this.goals[index];
    const { state, row } = goal;
    const score = this.isNext ? 0 : (this.race?.m_nScore ?? 0);
    const button = item.getChild('btn_getrewards');
    item.name = `goal_${row.step}`;
    item.setPage('status', state);
    item.getChild('text_stage').text = text(STAGE_TEXT, row.step);
    item.getChild('text_desc').text =
      `${this.rowOf(this.isNext)?.desc} (${ComFunConfig.frameColorCurrAndNeed(score, row.score)})`;
    fillRewards(item.getChild('list_rewards'), row.reward);
    button.title = text(BUTTON_TEXTS[state]);
    button.enabled = state === Goal.CLAIMABLE || state === Goal.NOT_REACHED;
    button.showRedPoint(state === Goal.CLAIMABLE);
    button.offAll(this);
    button.onClick(this, this.press, [goal]);
  }

  private press({ state, place }: RaceGoal): void {
    if (state === Goal.CLAIMABLE) LegionLogic.sendTaskReceiveRaceReward(place + 1);
    const row = this.rowOf(false);
    if (state === Goal.NOT_REACHED && row) ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, this);
  }

  override onClickHelp(): void {
    const row = this.rowOf(this.isNext);
    if (row)
      openPanel(P.COMMON_DESCRIPTIONWINDOW, {
        str: text(row.memo as TextId, ...splitPlaces(row.scoreData)),
        button: this.m_btnHelp,
      });
  }

  private get ranking() {
    const { m_aryLegionTaskRaceRanking: ranking, m_nLegionTaskRaceOwnRanking: nOwnRank } = LegionData.inst;
    const award = (rank: number) => TemplateReader.getRankAward(GameDataConfig.RANK_AWARD_TYPE_8, rank);
    const item = (rank: number, name = '', score = '') =>
      Object.assign(new CommonRankingItem(), { aryParam: [name, score, award(rank)] });
    return {
      nType: 1,
      PanelId: this.panelID,
      aryTitle: COLUMN_TEXTS.map((id) => text(id)),
      aryItem: Array.from({ length: RANKS_SHOWN }, (_, i) => {
        const entry = ranking[i];
        return entry
          ? item(i + 1, withFlag(entry.m_strName, flagOf(entry.m_strLegionName)), String(entry.m_nScore))
          : item(i + 1);
      }),
      nOwnRank,
      pOwnItem:
        nOwnRank && nOwnRank <= RANKS_SHOWN
          ? null
          : item(
              nOwnRank,
              withFlag(CharData.charName, LegionData.inst.legionFlagName),
              String(LegionData.inst.m_nLegionTaskRaceOwnScore),
            ),
    };
  }
}

const withFlag = (name: string, flag: string) => (flag ? `${name},${flag}` : name);

const flagOf = (legion: string) =>
  Object.values(LegionData.AllLegionSimpleInfo).find(({ strName }) => strName === legion)?.strIconName ?? '';
