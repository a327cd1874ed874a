import { ComFunConfig } from '../../core/ComFunConfig';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type GodHero, GodHeroLogic } from '../../events/GodHeroLogic';
import { Legends } from '../../events/godHeroRules';
import {
  drawBox,
  drawLegend,
  leaderOf,
  linkToMap,
  type LegendLine,
  LegendState,
  boxCountdown,
  legendCountdown,
} from '../../events/legendLines';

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

  private goToRank(): void {
    GodHeroLogic.sendGodHeroRankReq(Legends.WEEKLY);
  }

  private gotohero(hero: number): void {
    openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: hero });
  }

  refrehsGodHero(): void {
    const heroes = GodHeroLogic.GodHeroDailyInfos;
    const list = this.view.getChild('lst_hero');
    list.itemRenderer = (index: number, line: LegendLine) => this.heroPosition(line, heroes[index]);
    list.numItems = heroes.length || EMPTY_LINES;
    const [, , element] = GodHeroLogic.getNxtTime(Legends.WEEKLY, 0).split(':');
    this.setHeroLoad(element);
  }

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
  private setHeroLoad(element: string | undefined): void {
    const picture = this.view.getChild('gp_picture');
    const hero = leaderOf(element);
    this.showHero(!!hero);
    if (!hero) return;
    ComFunConfig.createHeroSpineAni(picture.getChild('lod_hero'), null, hero.id);
    picture.getChild('text_name').text = hero.name;
    ComFunConfig.getzZICON(picture.getChild('log_quality'), hero.potential);
    const click = picture.getChild('img_click');
    click.offAll(this);
    click.onClick(this, this.gotohero, [hero.id]);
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
