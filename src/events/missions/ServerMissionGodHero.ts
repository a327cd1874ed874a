import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { showHeroPortrait } from '../../core/heroPortrait';
import { ManageBasis } from '../../core/ManageBasis';
import { numberSetting } from '../../core/numberSetting';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { Proto } from '../../proto/Proto';
import { followMapLink } from '../../social/followMapLink';
import { Page } from '../../ui/framework/Page';
import { fillRewards } from '../../ui/widgets/rewardStrip';
import { type GodHero, GodHeroLogic } from '../GodHeroLogic';
import { firstWave, Legends } from '../godHeroRules';
import { ServerMissionLogic } from '../ServerMissionLogic';
import { ChapterBlocks } from './ChapterBlocks';

const { API } = Proto;
const LINE = 110231;
const HELP = 9900228;
const UNKNOWN = '???';
const OVER = -1;
const [PLANNED, ALIVE, BEATEN] = [0, 1, 2];

enum State {
  RUNS,
  AHEAD,
  OVER,
}

/** The fourth chapter: heroes of legend walk over the wide land. */
export class ServerMissionGodHero extends Page<'Rise/Rise_GodHero'> {
  private readonly blocks: ChapterBlocks;
  private hero = 0;

  constructor(private readonly chapter = 4) {
    super('Rise/Rise_GodHero');
    const { view } = this;
    this.blocks = new ChapterBlocks({
      chapter,
      missions: view.getChild('lst_mission'),
      reward: view.getChild('com_mission'),
    });
    view.getChild('btn_rank').onClick(this, () => GodHeroLogic.sendGodHeroRankReq(Legends.MISSION));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP, help));
    view
      .getChild('lod_hero')
      .getChild('img_click')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: this.hero }));
    view.getChild('lst_hero').setRenderer(this, this.drawHero);
  }

  override onDisplay(): boolean {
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
    GameEventManager.offAllCaller(this);
    this.blocks.clear();
  }

  private update(): void {
    fillRewards(this.view.getChild('lst_rewards'), TemplateReader.getGameConfig(Setting.LEGEND_REWARDS));
    const [mission] = ServerMissionLogic.inst.getChapterServerMissionID(this.chapter);
    const row = TemplateReader.getTemplateById(TemplateReader.SERVER_MISSION, mission);
    this.blocks.draw(splitList(row?.rewards).length);
    this.getData();
  }

  private get time(): { time: number; text: TextId; leader: number } {
    const [time, text, leader] = GodHeroLogic.getNxtTime(Legends.MISSION, this.chapter).split(':').map(Number);
    return { time, text: text as TextId, leader };
  }

  /** Before the first wave those are listed who will come. */
  private get planned(): string[] {
    const row = TemplateReader.getTemplateById(TemplateReader.GODHERO, firstWave(Legends.MISSION));
    return splitList(row?.instanceids);
  }

  private getData(): void {
    const { time, leader } = this.time;
    const heroes = GodHeroLogic.GodHeroSeverInfos;
    this.view.getChild('lst_hero').numItems = heroes.length || this.planned.length;
    this.showHero(heroes.length ? leader : Number(this.planned[0]));
    this.showState(time);
  }

  private showState(time: number): void {
    const isAhead = ServerMissionLogic.inst.getChapterStarTime(this.chapter) > CharData.time;
    this.view.setPage('c_state', isAhead ? State.AHEAD : time === OVER ? State.OVER : State.RUNS);
  }

  private countDown(): void {
    const { time, text } = this.time;
    this.blocks.redrawMissions();
    this.showState(time);
    if (time !== OVER)
      this.view.getChild('text_time').text = TemplateReader.getLanguageById2(
        text,
        ComFunConfig.frameTime(Math.max(0, Math.floor(time - CharData.time))),
      );
  }

  private drawHero(index: number, item: UiOf<'Rise/Rise_GodHero.lst_hero_item'>): void {
    const hero = GodHeroLogic.GodHeroSeverInfos[index] as GodHero | undefined;
    const go = item.getChild('btn_jump');
    go.offAll(this);
    if (!hero) {
      const name = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, this.planned[index])?.name ?? '';
      item.setPage('c_state', PLANNED);
      item.getChild('title').text = TemplateReader.getLanguageById2(LINE, name, UNKNOWN, UNKNOWN);
      return;
    }
    const { godHeroName, godHeroState, godHeroCoordinateStr } = hero;
    const far = (GodHeroLogic.farFromHome(hero) ?? 0) * numberSetting(Setting.METRES_PER_PIXEL);
    item.setPage('c_state', godHeroState ? ALIVE : BEATEN);
    item.getChild('title').text = TemplateReader.getLanguageById2(
      LINE,
      godHeroName,
      `${Math.floor(godHeroState) / 100}%`,
      far ? ComFunConfig.frameValueKM(far) : '0M',
    );
    go.onClick(this, () => {
      followMapLink(`0:${godHeroCoordinateStr.replace('_', ',')}`);
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.SERVER_MISSION);
    });
  }

  private showHero(element: number): void {
    const leader = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element)?.leader;
    const hero = leader ? TemplateReader.getTemplateById(TemplateReader.HERO, leader) : undefined;
    if (!hero || hero.id === this.hero) return;
    const { view } = this;
    this.hero = hero.id;
    showHeroPortrait(view.getChild('lod_hero').getChild('g_hero'), null, hero.id, true, true);
    view.getChild('text_name').text = hero.name;
    ComFunConfig.getzZICON(view.getChild('log_quality'), hero.potential);
  }
}
