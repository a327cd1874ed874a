import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { FunctionManage } from '../../core/FunctionManage';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto } from '../../proto/Proto';
import { PubTab } from '../../recruit/PubTab';
import type { ComponentBasis } from '../../ui/framework/ComponentBasis';
import { Page } from '../../ui/framework/Page';
import { ComHero } from '../../ui/widgets/ComHero';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { CrossServerLogic } from './CrossServerLogic';
import type { Mission } from './FourWarWgbyData';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { showSeasonTime } from './seasonTime';

const { API } = Proto;
const FIRST_SCOPE_TEXT = 110083;
const CARDS = [1, 2, 3] as const;
const HALF_LENGTH_PICTURE = 11;

export interface CrossHegemonyData {
  /** First mission of the mission group that this page of the season window shows. */
  info: Mission;
  /** Number of the selected tab, from 1. It is also the number of the shared goal. */
  selectTab: number;
}

/** Says whose progress a mission counts: the player's, his server's or that of all four servers. */
export const scopeText = (scope: number): string =>
  TemplateReader.getLanguageById((FIRST_SCOPE_TEXT + scope - 1) as typeof FIRST_SCOPE_TEXT);

/** Progress as "(current/target)". */
export const progressText = ({ cur, tar }: { cur: number; tar: number }): string =>
  `(${ComFunConfig.frameAbridgeColorCurrAndNeed3(cur, tar)})`;

/** Jumps to the window or place where the player can make progress in a mission, if he has unlocked it. */
export function goToMission(mission: Pick<Mission, 'pl_id' | 'pl_param' | 'openlv'>, caller: ComponentBasis): void {
  const leadsNowhere = mission.pl_id === '-1';
  if (leadsNowhere || !FunctionManage.inst.IsOpenEx(mission.openlv, true)) return;
  ManageBasis.PanelManage.Jump(mission.pl_id, mission.pl_param, caller);
}

/** Page of the season window (contest of four servers) with a mission that all four servers complete together. */
export class CrossHegemonyCom extends Page<'ActivityCross/CrossHegemony'> {
  private shownData: CrossHegemonyData | null = null;
  private heroes: number[] = [];

  constructor() {
    super('ActivityCross/CrossHegemony');
    const { view } = this;
    view.getChild('btn_add').onClick(this, () => this.shownData && goToMission(this.shownData.info, this));
    view.getChild('btn_jump').onClick(this, () =>
      openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, {
        tab: PubTab.CROSS_SERVER,
        cardBao: this.shownData?.selectTab ?? 1,
      }),
    );
    CARDS.forEach((card, i) => view.getChild(`com_hero${card}`).onClick(this, () => this.showHero(this.heroes[i])));
  }

  /** Called when the player opens a tab with a shared goal. */
  show(data: CrossHegemonyData): void {
    // Removes the listeners for the goal that was shown before.
    this.onHide();
    this.shownData = data;
    this.update();
    this.showCards(heroesOf(data.selectTab));
    GameEventManager.onMsg(API.ProtoFourWar_FourWarWgbyReq, this, this.update, []);
    showSeasonTime(this, this.view.getChild('text_time'));
  }

  /** Shows the goal, its reward and its progress. */
  private update(): void {
    if (!this.shownData) return;
    const { view } = this;
    const { info: mission, selectTab } = this.shownData;
    const goal = selectTab - 1;
    view.setPage('c_state', goal);
    view.getChild('title').text = mission.tab;
    view.getChild('text_tips').text = scopeText(mission.scope);
    // Each goal asks for two kinds of work, for example city wars and battles.
    const textOfWork = (work: 0 | 1) => {
      const [progress] = FourWarWgbyLogic.getMissionVal(goal, work);
      return progressText(progress);
    };
    view.getChild('text_mission').text = ComFunConfig.formate(mission.tips, textOfWork(0), textOfWork(1));
    fillRewards(view.getChild('lst_rewards'), mission.rewards);
  }

  /** Shows the heroes that belong to the goal. */
  private showCards(heroes: number[]): void {
    this.heroes = heroes;
    CARDS.forEach((card, i) => {
      const com = this.view.getChild(`com_hero${card}`);
      const heroID = heroes[i];
      com.visible = !!heroID;
      if (heroID) ComHero.create({ com, heroID, resType: HALF_LENGTH_PICTURE, isShowArmy: 0 });
      else ComHero.clearSlot(com);
    });
  }

  private showHero(id: number | undefined): void {
    if (id) openPanel(PanelManageIdx.HERO_SHARE, { id, isMax: true });
  }
}

/** Heroes that belong to a shared goal in this season. The table has them as "goal:hero,hero|goal:hero". */
function heroesOf(goal: number): number[] {
  const season = TemplateReader.getTemplateById(TemplateReader.SCOPE, CrossServerLogic.inst.getSeason());
  const goals = (season?.heroid ?? '').split('|').map((entry) => entry.split(':'));
  const [, heroes = ''] = goals.find(([number]) => Number(number) === goal) ?? [];
  return heroes.split(',').filter(Boolean).map(Number);
}
