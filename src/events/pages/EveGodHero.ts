/*
 * Shows the weekly hunt: a list of heroes, a large picture of one of them and a countdown. The
 * list and the picture share one choice of source, the heroes on the map or, if there are none,
 * the expected ones. Displaying the page sends a request and registers two handlers: a server
 * message redraws the heroes, while the timer of one second refreshes only the countdown and the
 * page of `c_state`.
 */
import { ActivityLogic } from '../../activity/ActivityLogic';
import { ActivityDefineType } from '../../core/ActivityDefineType';
import { ComFunConfig } from '../../core/ComFunConfig';
import { explain } from '../../core/explain';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto } from '../../proto/Proto';
import { EventPage } from '../EventPage';
import type { EventRecord } from '../eventRows';
import { GodHeroLogic } from '../GodHeroLogic';
import { firstWave, Legends } from '../godHeroRules';
import { drawExpected, drawLegend, leaderOf, type LegendLine } from '../legendLines';
import { GodHeroRankings } from '../GodHeroRankings';
import { legendCountdown } from '../legendCountdowns';

const HELP_TEXT = 9900227;
/** Pages of `c_state`. */
enum Hunt {
  RUNNING,
  CLOSED,
}

/** `getNxtTime` returns "time:text:leader of the latest wave". */
const leaderOfLatestWave = () => GodHeroLogic.getNxtTime(Legends.WEEKLY, 0).split(':')[2];

/** Page of the event dialog: the weekly hunt for legendary heroes. */
export class EveGodHero extends EventPage<'AcEvent/Com_godhero'> {
  /** Hero in the large picture. */
  private shownHero = 0;

  constructor() {
    super('AcEvent/Com_godhero');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.getLegionCustomBg('bg_godhero');
    view.getChild('lst_hero').setRenderer(this, this.drawLine);
    view.getChild('btn_rank').onClick(this, () => GodHeroRankings.sendGodHeroRankReq(Legends.WEEKLY));
    // `shownHero` is read at the click, not here, so the panel selects the hero that is in the
    // picture at that moment.
    view
      .getChild('img_click')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: this.shownHero }));
    const help = view.getChild('btn_help');
    help.onClick(this, () => explain(HELP_TEXT, help));
  }

  override onDisplay(record?: EventRecord): boolean {
    super.onDisplay(record);
    GodHeroLogic.sendHeroAttackResetReq(Legends.WEEKLY);
    // Fills in the countdown at once instead of leaving it stale until the first tick of the
    // timer.
    this.countDown();
    GameEventManager.onMsg(Proto.API.ProtoGodHero_TreasureGodHeroGetIntoReq, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.countDown);
    return true;
  }

  /** While no hero is on the map, the heroes of the first wave of the server missions are listed. */
  private get expectedHeroes(): string[] {
    return splitList(TemplateReader.getTemplateById(TemplateReader.GODHERO, firstWave(Legends.MISSION))?.instanceids);
  }

  /** Lists the legendary heroes, and shows a large picture of the first one. */
  protected update(): void {
    const { view } = this;
    const { GodHeroDailyInfos: heroesOnMap } = GodHeroLogic;
    const { expectedHeroes } = this;
    const isAnyOnMap = heroesOnMap.length > 0;
    // The number of rows must come from the same list that `drawLine` reads. With three heroes on
    // the map there are three rows; with none, there is one for each expected hero.
    view.getChild('lst_hero').numItems = isAnyOnMap ? heroesOnMap.length : expectedHeroes.length;
    const firstTarget = isAnyOnMap ? leaderOfLatestWave() : expectedHeroes[0];
    const hero = leaderOf(firstTarget);
    const isAlreadyShown = hero?.id === this.shownHero;
    // `update` may run often with the same leader, so the animation is created only when the hero
    // changes. If no hero is found, the previous picture stays.
    if (!hero || isAlreadyShown) return;
    this.shownHero = hero.id;
    ComFunConfig.createHeroSpineAni(view.getChild('lod_hero'), null, hero.id);
    view.getChild('text_name').text = hero.name;
    // The grade of the hero, from "B" to "SSS".
    ComFunConfig.getzZICON(view.getChild('log_quality'), hero.potential);
  }

  private drawLine(index: number, line: LegendLine): void {
    // With heroes on the map each row finds its entry here. With an empty map the lookup gives
    // undefined for each index, and the row falls back to the expected hero at the same index.
    const hero = GodHeroLogic.GodHeroDailyInfos[index];
    const close = () => ManageBasis.PanelManage.hidePanel(PanelManageIdx.AC_EVENT);
    if (hero) drawLegend(line, hero, close);
    else drawExpected(line, this.expectedHeroes[index]);
  }

  private countDown(): void {
    const activity = ActivityLogic.inst.getDataByDefineType(ActivityDefineType.GOD_HERO);
    // A missing activity and one with status 0 both count as closed.
    this.view.setPage('c_state', activity?.status ? Hunt.RUNNING : Hunt.CLOSED);
    // Without an activity the countdown is not asked for, and the empty text removes what an
    // earlier tick wrote.
    const text = activity && legendCountdown();
    this.view.getChild('text_time').text = text ?? '';
  }
}
