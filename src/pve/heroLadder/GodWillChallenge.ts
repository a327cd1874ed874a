import { Text } from '../../core/texts';
import type { ActivityInfo } from '../../activity/ActivityInfo';
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityWindow } from '../../activity/ActivityWindow';
import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiButton } from '../../engine/ui/UiButton';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import {
  canBeat,
  currentStage,
  fightStage,
  HERO_CHALLENGES,
  isWon,
  ladderOf,
  type LadderRow,
  leaveLadder,
} from './heroLadder';

const FIGHT_TEXT = 108245;
const TO_NEXT_TEXT = 108246;
const WON_TEXT = 108248;
const TABS = ['btn_rab1', 'btn_rab2', 'btn_rab3', 'btn_rab4', 'btn_rab5'] as const;
/** Display states (controller pages) of a stage's tab. */
enum TabState {
  TO_WIN = 0,
  WON = 2,
}

/**
 * Window of a hero challenge, an activity whose battles (stages) are won one after another. Stages count from 1. The
 * window shows one stage (`getInformation`), and a page of five tabs with which the player can look at others.
 * `refresh` draws the window after each change of the activity.
 */
export class GodWillChallenge extends ActivityWindow<'HeroChallenge/HeroChallenge'> {
  protected override readonly ignoresEarlyTaps = true;
  private activity!: ActivityInfo;
  /** The rows of all stages. */
  private ladder: LadderRow[] = [];
  /** Number of the stage that can be fought next; the last one when all are won. `refresh` updates it. */
  private nextStage = 0;
  /** Number of the stage that the window shows. */
  private shownStage = 0;

  constructor() {
    super('HeroChallenge/HeroChallenge');
    const { view } = this;
    TABS.forEach((name, i) => view.getChild('com_tab').getChild(name).onClick(this, this.onClickTab, [i]));
    view
      .getChild('btn_hero')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: Number(this.ladder.at(-1)?.heroid) }),
      );
    view.getChild('btn_fight').onClick(this, this.getBattle);
  }

  /** Opens the window at the next stage. The base class calls `refresh`. */
  override onDisplay(record?: ComPublicData | null): boolean {
    this.nextStage = 0;
    return super.onDisplay(record);
  }

  /** Draws the featured hero and a stage. Called when the window opens and after each change of the activity. */
  refresh(activity: ActivityInfo): void {
    this.activity = activity;
    this.ladder = ladderOf(activity);
    // After a victory, the victory screen offers the next stage of this challenge.
    ActivityLogic.GodWillID = activity.activityId;
    ActivityLogic.GodWillTempleData = this.ladder;
    // Hides the activity's red dot for today.
    ActivityLogic.inst.openActionWnd(activity.activityId);
    const lastStage = this.ladder.at(-1);
    if (!lastStage) return;

    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, lastStage.heroid);
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, lastStage.heroid);
    ComFunConfig.getzZICON(view.getChild('lod_quality'), Number(hero?.potential));

    // After a victory, shows the new next stage. Otherwise stays at the stage that the player is looking at.
    const nextStage = currentStage(activity, this.ladder);
    const hasAdvanced = nextStage !== this.nextStage;
    this.nextStage = nextStage;
    this.getInformation(hasAdvanced ? nextStage : this.shownStage);
  }

  /** Number of the stage on the first tab. The tabs show the page of five stages that contains the next one. */
  private get stageOfFirstTab(): number {
    return 1 + TABS.length * Math.floor((this.nextStage - 1) / TABS.length);
  }

  /** Shows a stage: its enemies, its rule for the team, its rewards, and the button to fight. */
  private getInformation(stage: number): void {
    const { view } = this;
    this.shownStage = stage;
    TABS.forEach((name, i) => this.getTabData(view.getChild('com_tab').getChild(name), this.stageOfFirstTab + i));

    const row = this.ladder[stage - 1];
    const won = isWon(this.activity, row);
    view.setPage('cState', won);
    // Low numbers can be written as a word.
    const number = TemplateReader.getLanguageById(GameDataConfig.CHINA_NUM[stage - 1]) || stage;
    view.getChild('text_num').text = TemplateReader.getLanguageById2(Text.STAGE_OF_SWEEP, number);
    const enemies = splitList(row.herohead).map((id) => `${GameDataConfig.COST_TYPE_HERO}:${id}`);
    fillRewards(view.getChild('lst_npc'), enemies.join(','));
    fillRewards(view.getChild('lst_rewards'), row.rewards);
    view.getChild('text_tips').text = row.bantxt;
    view.getChild('tex_power').text = TemplateReader.getLanguageById2(
      Text.POWER,
      ComFunConfig.frameValue2(row.powershow),
    );

    // The button fights the next stage. At every other stage it leads to the next one. When all stages are won, the
    // last one counts as the next one, so its button is disabled.
    const isNext = stage === this.nextStage;
    const areAllStagesWon = won && isNext;
    const openText = isNext ? FIGHT_TEXT : TO_NEXT_TEXT;
    const button = view.getChild('btn_fight');
    button.title = TemplateReader.getLanguageById(won ? WON_TEXT : openText);
    button.enabled = !areAllStagesWon;
    button.showRedPoint(isNext && canBeat(this.activity, row));
  }

  /** Draws the tab of a stage with its first reward: a hero has his portrait, everything else an item slot. */
  private getTabData(tab: UiButton<'HeroChallenge/ladder_tab'>, stage: number): void {
    const row = this.ladder[stage - 1];
    tab.visible = !!row;
    if (!row) return;
    const [firstReward = ''] = splitList(row.rewards);
    const [type, id, count] = firstReward.split(':');
    const isHero = Number(type) === GameDataConfig.COST_TYPE_HERO;
    tab.title = String(stage);
    tab.setPage('cState', isWon(this.activity, row) ? TabState.WON : TabState.TO_WIN);
    tab.setPage('cChoose', stage === this.shownStage);
    tab.setPage('cRewards', !isHero);

    tab.getChild('text_num').text = count ? TemplateReader.getLanguageById2(Text.PLAIN_TIMES, count) : '';
    const slot = tab.getChild('com_slot');
    slot.setPage('cState', !isHero);
    if (isHero) slot.getChild('lod_herohead').url = ResConfig.getHeroHeadUrl(id);
    else ComSlot.setComSlot(slot.getChild('com_slot'), firstReward).setOnClick(false);
  }

  private onClickTab(tab: number): void {
    const stage = this.stageOfFirstTab + tab;
    const exists = stage <= this.ladder.length;
    if (exists) this.getInformation(stage);
  }

  /** Called for a tap on the fight button: fights the next stage, or first leads to it. */
  private getBattle(): void {
    const { nextStage } = this;
    if (this.shownStage === nextStage) fightStage(this.activity, this.ladder[nextStage - 1]);
    else this.getInformation(nextStage);
  }

  override onHide(): void {
    super.onHide();
    leaveLadder(HERO_CHALLENGES, this.activity);
  }
}
