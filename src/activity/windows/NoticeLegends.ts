import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type GodHero, GodHeroLogic } from '../../events/GodHeroLogic';
import { Legends } from '../../events/godHeroRules';
import { drawBox, drawLegend, leaderOf, linkToMap, type LegendLine, LegendState } from '../../events/legendLines';
import { GodHeroRankings } from '../../events/GodHeroRankings';
import { boxCountdown, legendCountdown } from '../../events/legendCountdowns';

const UNKNOWN_TEXT = 1106052;
const NOWHERE_TEXT = 1106050;
/** Number of empty lines while the heroes are still unknown. */
const EMPTY_LINES = 5;

/** The part of a notice that lists legendary heroes, or reward boxes, on the field map. */
export class NoticeLegends {
  constructor(
    private readonly view: UiOf<'ActivityOpen/com_openning'>,
    private readonly close: () => void,
  ) {
    view.getChild('btn_rank').onClick(this, this.goToRank);
  }

  /** Requests the ranking of the players who have fought the legendary heroes. The reply opens its window. */
  private goToRank(): void {
    GodHeroRankings.sendGodHeroRankReq(Legends.WEEKLY);
  }

  private gotohero(hero: number): void {
    openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: hero });
  }

  /** Lists this week's legendary heroes. While they are unknown, the list has empty lines. */
  refrehsGodHero(): void {
    const heroes = GodHeroLogic.GodHeroDailyInfos;
    const list = this.view.getChild('lst_hero');
    list.itemRenderer = (index: number, line: LegendLine) => this.heroPosition(line, heroes[index]);
    list.numItems = heroes.length || EMPTY_LINES;
    // "time:text id:map element of the leader"
    const [, , leaderElement] = GodHeroLogic.getNxtTime(Legends.WEEKLY, 0).split(':');
    this.setHeroLoad(leaderElement);
  }

  /** Shows a legendary hero and where he is on the field map. Before the heroes are known, the line says so. */
  private heroPosition(line: LegendLine, hero: GodHero | undefined): void {
    if (hero) {
      drawLegend(line, hero, this.close);
      return;
    }
    line.setPage('c_state', LegendState.UNKNOWN);
    line.getChild('title').text = TemplateReader.getLanguageById(UNKNOWN_TEXT);
    line.getChild('text_time').text = TemplateReader.getLanguageById(NOWHERE_TEXT);
    linkToMap(line, undefined, this.close);
  }

  showHero(isShown: boolean): void {
    const picture = this.view.getChild('gp_picture');
    for (const name of ['lod_hero', 'text_name', 'log_quality', 'img_click'] as const)
      picture.getChild(name).visible = isShown;
  }

  /** Shows the leader of the current group of legendary heroes. */
  private setHeroLoad(leaderElement: string | undefined): void {
    const picture = this.view.getChild('gp_picture');
    const leader = leaderOf(leaderElement);
    this.showHero(!!leader);
    if (!leader) return;
    ComFunConfig.createHeroSpineAni(picture.getChild('lod_hero'), null, leader.id);
    picture.getChild('text_name').text = leader.name;
    ComFunConfig.getzZICON(picture.getChild('log_quality'), leader.potential);
    const touchArea = picture.getChild('img_click');
    touchArea.offAll(this);
    touchArea.onClick(this, this.gotohero, [leader.id]);
  }

  refrehsGodBox(): void {
    const boxes = GodHeroLogic.GodBox;
    const list = this.view.getChild('lst_item_godbox');
    list.itemRenderer = (index: number, line: LegendLine) => this.onRenderBox(line, boxes[index]);
    list.numItems = boxes.length;
  }

  private onRenderBox(line: LegendLine, box: GodHero): void {
    drawBox(line, box, this.close);
  }

  /**
   * Shows the time until the next legendary heroes appear, or until the event ends. Returns false when this week's
   * event is over.
   */
  countHeroes(): boolean {
    const text = legendCountdown();
    if (text === null) return false;
    this.view.getChild('text_time3').text = text;
    return true;
  }

  countBoxes(): string {
    return boxCountdown();
  }
}
