/*
 * Draws the page for the shared mission and supplies `scopeText`, `progressText` and
 * `goToMission`, which the page for single missions uses too. `show` stores the data, draws
 * everything and then listens for the mission reply. Each such reply runs `update` again, which
 * redraws the texts, goals and rewards but leaves the hero cards alone. The cards come from the
 * season's row; their ids stay in `heroes`, where the click handlers look them up.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameEventManager } from '../core/GameEventManager';
import { FunctionManage } from '../core/FunctionManage';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Proto } from '../proto/Proto';
import { PubTab } from '../recruit/PubTab';
import type { ComponentBasis } from '../ui/framework/ComponentBasis';
import { Page } from '../ui/framework/Page';
import { ComHero } from '../ui/widgets/ComHero';
import { fillRewards } from '../ui/widgets/rewardStrip';
import { CrossServerLogic } from './CrossServerLogic';
import type { Mission } from './FourWarWgbyData';
import { FourWarWgbyLogic } from './FourWarWgbyLogic';
import { showSeasonTime } from './seasonTime';

const { API } = Proto;
/**
 * Text for scope 1. The texts of the higher scopes follow it one by one, so scope 3 reads text
 * 110085.
 */
const FIRST_SCOPE_TEXT = 110083;
const CARDS = [1, 2, 3] as const;
const HALF_LENGTH_PICTURE = 11;

export interface CrossHegemonyData {
  /** First mission of the mission group that this page of the season window shows. */
  info: Mission;
  /**
   * Counts from 1, like the number before the colon in `heroid`. The view's page and
   * `getMissionVal` count from 0 and therefore get it minus 1.
   */
  selectTab: number;
}

/** Says whose progress a mission counts: the player's, his server's or that of all four servers. */
export const scopeText = (scope: number): string =>
  TemplateReader.getLanguageById((FIRST_SCOPE_TEXT + scope - 1) as typeof FIRST_SCOPE_TEXT);

export const progressText = ({ cur, tar }: { cur: number; tar: number }): string =>
  `(${ComFunConfig.frameAbridgeColorCurrAndNeed3(cur, tar)})`;

/** Jumps to the window or place where the player can make progress in a mission, if he has unlocked it. */
export function goToMission(row: Pick<Mission, 'pl_id' | 'pl_param' | 'openlv'>, caller: ComponentBasis): void {
  // A `pl_id` of '-1' leads nowhere, so it ends the method before the unlock check is made.
  if (row.pl_id === '-1' || !FunctionManage.inst.IsOpenEx(row.openlv, true)) return;
  ManageBasis.PanelManage.Jump(row.pl_id, row.pl_param, caller);
}

/** Page of the season window (contest of four servers) with a mission that all four servers complete together. */
export class CrossHegemonyCom extends Page<'ActivityCross/CrossHegemony'> {
  private shownData: CrossHegemonyData | null = null;
  private heroes: number[] = [];

  constructor() {
    super('ActivityCross/CrossHegemony');
    const { view } = this;
    // The handlers are bound once, before there is any data. They read `shownData` at the time of
    // the click, so they follow each later `show`.
    view.getChild('btn_add').onClick(this, () => this.shownData && goToMission(this.shownData.info, this));
    view.getChild('btn_jump').onClick(this, () =>
      openPanel(PanelManageIdx.PUB_KAKU_PREVIEW, {
        tab: PubTab.CROSS_SERVER,
        cardBao: this.shownData?.selectTab ?? 1,
      }),
    );
    CARDS.forEach((card, i) => view.getChild(`com_hero${card}`).onClick(this, () => this.showHero(this.heroes[i])));
  }

  show(data: CrossHegemonyData): void {
    this.onHide();
    this.shownData = data;
    this.update();
    this.showCards();
    GameEventManager.onMsg(API.ProtoFourWar_FourWarWgbyReq, this, this.update, []);
    showSeasonTime(this, this.view.getChild('text_time'));
  }

  private update(): void {
    if (!this.shownData) return;
    const { view } = this;
    const { info, selectTab } = this.shownData;
    view.setPage('c_state', selectTab - 1);
    view.getChild('title').text = info.tab;
    view.getChild('text_tips').text = scopeText(info.scope);
    // Goals 0 and 1 fill the placeholders of `info.tips` in this order. Only the first progress
    // entry of each goal is used.
    const goals = ([0, 1] as const).map((which) =>
      progressText(FourWarWgbyLogic.getMissionVal(selectTab - 1, which)[0]),
    );
    view.getChild('text_mission').text = ComFunConfig.formate(info.tips, ...goals);
    fillRewards(view.getChild('lst_rewards'), info.rewards);
  }

  private showCards(): void {
    const season = TemplateReader.getTemplateById(TemplateReader.SCOPE, CrossServerLogic.inst.getSeason());
    // `heroid` lists the heroes by tab. With "1:11,12|2:21,22,23" and tab 2, this finds
    // "2:21,22,23", from which the next statement makes [21, 22, 23].
    const card = (season?.heroid ?? '')
      .split('|')
      .find((one) => Number(one.split(':')[0]) === this.shownData?.selectTab);
    // Splitting an empty string gives one empty part, which would become hero 0. The filter drops
    // it, so a tab without an entry gives an empty array.
    this.heroes = (card?.split(':')[1] ?? '').split(',').filter(Boolean).map(Number);
    CARDS.forEach((place, i) => {
      const com = this.view.getChild(`com_hero${place}`);
      // With two heroes the third place is hidden. Its slot is cleared as well, because it may
      // still hold a card from the tab shown before.
      com.visible = !!this.heroes[i];
      if (this.heroes[i]) ComHero.create({ com, heroID: this.heroes[i], resType: HALF_LENGTH_PICTURE, isShowArmy: 0 });
      else ComHero.clearSlot(com);
    });
  }

  private showHero(id: number | undefined): void {
    if (id) openPanel(PanelManageIdx.HERO_SHARE, { id, shareType: 1, isMax: true });
  }
}
