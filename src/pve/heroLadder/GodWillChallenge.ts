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
const TO_CURRENT_TEXT = 108246;
const WON_TEXT = 108248;
const TABS = ['btn_rab1', 'btn_rab2', 'btn_rab3', 'btn_rab4', 'btn_rab5'] as const;

/** Window of a hero challenge: battles that are fought one after another while the activity runs. */
export class GodWillChallenge extends ActivityWindow<'HeroChallenge/HeroChallenge'> {
  protected override readonly ignoresEarlyTaps = true;
  private activity!: ActivityInfo;
  private ladder: LadderRow[] = [];
  private viewed = 0;
  /**
   * The current stage when the window was last drawn. Only when it changes does the window leave the stage that the
   * player is viewing.
   */
  private lastCurrent = 0;

  constructor() {
    super('HeroChallenge/HeroChallenge');
    const { view } = this;
    TABS.forEach((name, i) => view.getChild('com_tab').getChild(name).onClick(this, this.showTab, [i]));
    view
      .getChild('btn_hero')
      .onClick(this, () =>
        openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: Number(this.ladder.at(-1)?.heroid) }),
      );
    view.getChild('btn_fight').onClick(this, this.getBattle);
  }

  override onDisplay(record?: ComPublicData | null): boolean {
    this.lastCurrent = 0;
    return super.onDisplay(record);
  }

  override onHide(): void {
    super.onHide();
    leaveLadder(HERO_CHALLENGES, this.activity);
  }

  refresh(activity: ActivityInfo): void {
    this.activity = activity;
    this.ladder = ladderOf(activity);
    ActivityLogic.GodWillID = activity.activityId;
    ActivityLogic.GodWillTempleData = this.ladder;
    ActivityLogic.inst.openActionWnd(activity.activityId);
    const featured = this.ladder.at(-1);
    if (!featured) return;
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, featured.heroid);
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, featured.heroid);
    ComFunConfig.getzZICON(view.getChild('lod_quality'), Number(hero?.potential));
    const { current } = this;
    this.getInformation(current === this.lastCurrent ? this.viewed : current);
    this.lastCurrent = current;
  }

  private get current(): number {
    return currentStage(this.activity, this.ladder);
  }

  /** Number of stages on the pages before the page with the current stage. */
  private get stagesBefore(): number {
    return TABS.length * Math.floor((this.current - 1) / TABS.length);
  }

  private showTab(tab: number): void {
    if (this.ladder[this.stagesBefore + tab]) this.getInformation(this.stagesBefore + tab + 1);
  }

  private getInformation(stage: number): void {
    const { view, activity, current } = this;
    this.viewed = stage;
    TABS.forEach((name, i) => this.getTabData(view.getChild('com_tab').getChild(name), this.stagesBefore + i + 1));
    const row = this.ladder[stage - 1];
    const won = isWon(activity, row);
    view.setPage('cState', won);
    view.getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.STAGE_OF_SWEEP,
      TemplateReader.getLanguageById(GameDataConfig.CHINA_NUM[stage - 1]) || stage,
    );
    const enemies = splitList(row.herohead).map((id) => `${GameDataConfig.COST_TYPE_HERO}:${id}`);
    fillRewards(view.getChild('lst_npc'), enemies.join(','));
    fillRewards(view.getChild('lst_rewards'), row.rewards);
    view.getChild('text_tips').text = row.bantxt;
    view.getChild('tex_power').text = TemplateReader.getLanguageById2(
      Text.POWER,
      ComFunConfig.frameValue2(row.powershow),
    );
    const fight = view.getChild('btn_fight');
    fight.title = TemplateReader.getLanguageById(won ? WON_TEXT : stage === current ? FIGHT_TEXT : TO_CURRENT_TEXT);
    // The button of a won stage opens the current stage. When all stages are won, the last one is the current one, so
    // its button is disabled.
    fight.enabled = !won || stage !== current;
    fight.showRedPoint(stage === current && canBeat(activity, row));
  }

  private getTabData(tab: ReturnType<typeof this.tabOf>, stage: number): void {
    const row = this.ladder[stage - 1];
    tab.visible = !!row;
    if (!row) return;
    const [reward = ''] = splitList(row.rewards);
    const [type, id, count] = reward.split(':');
    const isHero = Number(type) === GameDataConfig.COST_TYPE_HERO;
    tab.title = String(stage);
    tab.setPage('cState', isWon(this.activity, row) ? 2 : 0);
    tab.setPage('cChoose', stage === this.viewed);
    tab.setPage('cRewards', isHero ? 0 : 1);
    tab.getChild('text_num').text = count ? TemplateReader.getLanguageById2(Text.PLAIN_TIMES, count) : '';
    const slot = tab.getChild('com_slot');
    slot.setPage('cState', isHero ? 0 : 1);
    if (isHero) slot.getChild('lod_herohead').url = ResConfig.getHeroHeadUrl(id);
    else ComSlot.setComSlot(slot.getChild('com_slot'), reward).setOnClick(false);
  }

  private tabOf() {
    return this.view.getChild('com_tab').getChild('btn_rab1');
  }

  private getBattle(): void {
    if (this.viewed === this.current) fightStage(this.activity, this.ladder[this.current - 1]);
    else this.getInformation(this.current);
  }
}
