import { getHeroCityID } from '../../recruit/poolContents';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { ManageBasis } from '../../core/ManageBasis';
import { cityName, heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader, type RowOf } from '../../core/TemplateReader';
import { Text, type TextId } from '../../core/texts';
import type { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComHero } from '../../ui/widgets/ComHero';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import type { HeroTeamLineUpParam } from './HeroTeamLineUpParam';

type LineUp = RowOf<typeof TemplateReader.LINEUPRECOMMEND>;

/** What a line-up is used for: for the team, or for the heroes that the player wishes for in the tavern. */
enum Use {
  TEAM,
  WISHES,
}
/** `type` of the table rows with line-ups, by `Use`. */
const ROW_TYPES = [1, 4];
const USE_TEXTS: TextId[] = [105445, 702247];
/** `resType` of `ComHero` with half of the hero's body. */
const HALF_BODY = 11;
/** Marks in the corner of a hero whom the player does not own. */
const MISSING_MARK = 12;
const LOCKED_MARK = 8;

/**
 * Window with line-ups: recommended teams of heroes who suit each other. The team window opens it to set up one of
 * them. The tavern opens it to choose the heroes that the player wishes for: these are passed to `handler`.
 */
export class HeroTeamLineUp extends QF_Window<'HeroTeam/com_lineup'> {
  private type = Use.TEAM;
  /** Receives the wishes. Released when the window closes without a choice. */
  private handler: Callback | null = null;
  private lineUps: LineUp[] = [];

  constructor() {
    super('HeroTeam/com_lineup');
    this.MaskClick = false;
    const list = this.view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.drawLineUp);
  }

  /** Lists the line-ups for the team or for the wishes. */
  override onDisplay(record: ComPublicData & Partial<HeroTeamLineUpParam>): boolean {
    // The window does not open again when the player returns from the page of a hero: `handler`, which receives the
    // wishes, was released when it closed.
    if (record.isBack?.()) return false;
    super.onDisplay(record);
    this.type = Number(record.type) === Use.WISHES ? Use.WISHES : Use.TEAM;
    this.handler = record.handler ?? null;
    const lineUps = TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND, { type: ROW_TYPES[this.type] });
    this.lineUps = [...lineUps].sort((a, b) => a.id - b.id);
    this.view.getChild('lst_item').numItems = this.lineUps.length;
    return true;
  }

  protected override belongingsChanged(): void {
    this.view.getChild('lst_item').refreshVirtualList();
  }

  override onHide(): void {
    super.onHide();
    this.handler?.recover();
    this.handler = null;
  }

  /** Shows a line-up with its explanation, its leaders and all its heroes. */
  private drawLineUp(index: number, item: UiOf<'HeroTeam/com_lineup.lst_item_item'>): void {
    const lineUp = this.lineUps[index];
    const heroes = idsOf(lineUp.heroid);
    item.setPage('c_bg', index % 2);
    item.setPage('cState', false);
    item.getChild('title').text = lineUp.title;
    item.getChild('text_tips').text = lineUp.tips;
    // The style of the line-up, such as "Attack", and its size, such as "5 heroes".
    item.getChild('text_gp').text = lineUp.gp;
    item.getChild('text_number').text = lineUp.number;
    item.getChild('text_name').text = idsOf(lineUp.heroid_leader)
      .map((id) => `${heroName(id)} `)
      .join('');

    const [leader = heroes[0]] = idsOf(lineUp.heroid_leader);
    ComHero.create({ com: item.getChild('com_leader'), heroID: leader, resType: HALF_BODY, isShowArmy: 0 });
    const list = item.getChild('lst_hero');
    list.itemRenderer = (i: number, slot: UiOf<'Common/Com_Slot_Default'>) => this.drawHero(heroes[i], slot);
    list.numItems = heroes.length;

    const useButton = item.getChild('btn_fighting');
    useButton.getChild('title').text = TemplateReader.getLanguageById(USE_TEXTS[this.type]);
    useButton.enabled = this.type === Use.WISHES || heroes.every((id) => HeroData.getHeroById(id));
    useButton.offAll(this);
    useButton.onClick(this, this.useLineUp, [lineUp]);
  }

  /** Shows a hero of a line-up. A tap opens his page. */
  private drawHero(id: number, slot: UiOf<'Common/Com_Slot_Default'>): void {
    const portrait = ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${id}:-1`)
      .setOnClick(false)
      // Colours are numbered one higher than grades.
      .setcolorByQuality(Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential) + 1);
    const isMissing = !HeroData.getHeroById(id);
    if (isMissing) {
      // Some heroes are locked until the player has conquered a certain city.
      const city = getHeroCityID(id);
      const isLocked = city > 0 && !ManageBasis.classes.WorldMapData.getCityIsClearance(city);
      portrait.showNotObtained(!isLocked).setAngleMark(isLocked ? LOCKED_MARK : MISSING_MARK);
      if (isLocked)
        portrait.setCityXW(1).setCityTxt(TemplateReader.getLanguageById(Text.CLEAR_TO_UNLOCK, [cityName(city)]));
    }
    slot.offAll(this);
    slot.onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: id }));
  }

  /** Puts the heroes of a line-up into the team window, or makes them the player's wishes in the tavern. */
  private useLineUp(lineUp: LineUp): void {
    const heroes = idsOf(lineUp.heroid);
    if (this.type === Use.WISHES) {
      const gradeOf = (id: number) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential);
      const isOwned = (id: number) => !!HeroData.getHeroById(id);
      this.handler?.runWith(...wishesOf(heroes, idsOf(lineUp.heroid_leader), gradeOf, isOwned));
    } else ManageBasis.PanelManage.getPanelById(PanelManageIdx.HERO_TEAM_WND, false)?.addHeroTeamToTeam(heroes);
    this.closeInterface();
  }
}

/**
 * Heroes of a line-up that the player can wish for, in one list for grade 4 and one for grade 5. Leaders come first,
 * then own heroes, then by id.
 */
export function wishesOf(
  heroes: readonly number[],
  leaders: readonly number[],
  gradeOf: (id: number) => number,
  isOwned: (id: number) => boolean,
): [number[], number[]] {
  const leadersFirst = (a: number, b: number) => Number(leaders.includes(b)) - Number(leaders.includes(a));
  const ownedFirst = (a: number, b: number) => Number(isOwned(b)) - Number(isOwned(a));
  const sorted = [...heroes].sort((a, b) => leadersFirst(a, b) || ownedFirst(a, b) || a - b);
  const ofGrade = (grade: number) => sorted.filter((id) => gradeOf(id) === grade);
  return [ofGrade(4), ofGrade(5)];
}

const idsOf = (text: unknown): number[] => splitList(text).map(Number);
