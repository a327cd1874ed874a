import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { showHeroPortrait } from '../../core/heroPortrait';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type GodHero, GodHeroLogic } from '../GodHeroLogic';
import { firstWave, Legends } from '../godHeroRules';
import { drawExpected, drawLegend, leaderOf, type LegendLine } from '../legendLines';
import { ServerMissionLogic } from '../ServerMissionLogic';
import { ChapterBlocks } from './ChapterBlocks';
import { GodHeroRankings } from '../GodHeroRankings';

const { API } = Proto;
const HELP_TEXT = 9900228;
/** Value of `time` after the last wave of heroes. */
const OVER = -1;

/** Pages of the controller "c_state". */
enum State {
  RUNS,
  AHEAD,
  OVER,
}

/** Page of the fourth chapter: legendary heroes on the field map. */
export class ServerMissionGodHero extends Page<'Rise/Rise_GodHero'> {
  private readonly blocks: ChapterBlocks;
  /** Id of the hero in the large picture. */
  private shownHero = 0;

  constructor(private readonly chapter = 4) {
    super('Rise/Rise_GodHero');
    const { view } = this;
    this.blocks = new ChapterBlocks(view, chapter);
    view.getChild('btn_rank').onClick(this, () => GodHeroRankings.sendGodHeroRankReq(Legends.MISSION));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
    view
      .getChild('lod_hero')
      .getChild('img_click')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: this.shownHero }));
    view.getChild('lst_hero').setRenderer(this, this.drawHero);
  }

  /** Shows the missions of the chapter, and the legendary heroes who are on the field map. */
  override onDisplay(): boolean {
    super.onDisplay();
    // Requests the heroes. `getData` shows them when the reply arrives.
    GodHeroLogic.sendHeroAttackResetReq(Legends.MISSION);
    this.update();
    this.countDown();
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.countDown);
    for (const type of [GameEventType.TASK_UPDATE, GameEventType.MINISTER_LOGIC_UPDATE])
      GameEventManager.on(type, this, this.update);
    GameEventManager.onMsg(API.ProtoGodHero_TreasureGodHeroGetIntoReq, this, this.getData);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.blocks.clear();
  }

  private update(): void {
    fillRewards(this.view.getChild('lst_rewards'), TemplateReader.getGameConfig(Setting.LEGEND_REWARDS));
    const [mission] = ServerMissionLogic.inst.getChapterServerMissionID(this.chapter);
    const row = TemplateReader.getTemplateById(TemplateReader.SERVER_MISSION, mission);
    this.blocks.draw(splitList(row?.rewards).length);
    this.getData();
  }

  /** The next event of the chapter, such as a new wave of heroes: its time, its text, and the latest wave's leader. */
  private get nextEvent(): { time: number; text: TextId; leader: number } {
    const [time, text, leader] = GodHeroLogic.getNxtTime(Legends.MISSION, this.chapter).split(':').map(Number);
    return { time, text: text as TextId, leader };
  }

  /** Heroes of the first wave, who are listed before they appear. */
  private get firstHeroes(): string[] {
    const row = TemplateReader.getTemplateById(TemplateReader.GODHERO, firstWave(Legends.MISSION));
    return splitList(row?.instanceids);
  }

  /** Lists the heroes on the field map. The leader of the latest wave is shown large. */
  private getData(): void {
    const { time, leader } = this.nextEvent;
    const { GodHeroSeverInfos: heroes } = GodHeroLogic;
    this.view.getChild('lst_hero').numItems = heroes.length || this.firstHeroes.length;
    this.showHero(heroes.length ? leader : this.firstHeroes[0]);
    this.showState(time);
  }

  private showState(nextTime: number): void {
    const isAhead = ServerMissionLogic.inst.getChapterStarTime(this.chapter) > CharData.time;
    const begunState = nextTime === OVER ? State.OVER : State.RUNS;
    this.view.setPage('c_state', isAhead ? State.AHEAD : begunState);
  }

  /** Called every second: shows the time until the next wave, or until the heroes leave. */
  private countDown(): void {
    const { time, text } = this.nextEvent;
    this.blocks.redrawMissions();
    this.showState(time);
    if (time === OVER) return;
    const secondsLeft = Math.max(0, Math.floor(time - CharData.time));
    this.view.getChild('text_time').text = TemplateReader.getLanguageById2(text, ComFunConfig.frameTime(secondsLeft));
  }

  /** Shows a hero who is on the field map, or one who has not appeared yet. */
  private drawHero(index: number, line: LegendLine): void {
    const hero = GodHeroLogic.GodHeroSeverInfos[index] as GodHero | undefined;
    const closeWindows = () => ManageBasis.PanelManage.hideAllNoMainUI();
    if (hero) drawLegend(line, hero, closeWindows);
    else drawExpected(line, this.firstHeroes[index]);
  }

  /** Shows the large picture of a hero. `element`: his target on the field map. */
  private showHero(element: number | string): void {
    const hero = leaderOf(element);
    if (!hero || hero.id === this.shownHero) return;
    const { view } = this;
    this.shownHero = hero.id;
    showHeroPortrait(view.getChild('lod_hero').getChild('g_hero'), null, hero.id, { selection: true });
    view.getChild('text_name').text = hero.name;
    ComFunConfig.getzZICON(view.getChild('log_quality'), hero.potential);
  }
}
