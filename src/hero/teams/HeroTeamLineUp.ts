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
import { PubLogic } from '../../recruit/PubLogic';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { HeroData } from '../heroes/HeroData';
import type { HeroTeamLineUpParam } from './HeroTeamLineUpParam';

type Row = RowOf<typeof TemplateReader.LINEUPRECOMMEND>;

const FOR_WISHES = 1;
/**
 * `type` of the table rows with line-ups: 1 for the team window, 4 for the heroes that the player wishes for in the
 * tavern.
 */
const ROW_TYPES = [1, 4];
const USE_TEXTS: TextId[] = [105445, 702247];
const MISSING_MARK = 12;
const LOCKED_MARK = 8;

const idsOf = (text: unknown): number[] => splitList(text).map(Number);

/**
 * Heroes of a line-up that the player can wish for, in one list for grade 4 and one for grade 5. Leaders come first,
 * then own heroes, then by id.
 */
export function wishesOf(
  heroes: readonly number[],
  leaders: readonly number[],
  gradeOf: (id: number) => number,
  owned: (id: number) => boolean,
): [number[], number[]] {
  const sorted = [...heroes].sort(
    (a, b) => Number(leaders.includes(b)) - Number(leaders.includes(a)) || Number(owned(b)) - Number(owned(a)) || a - b,
  );
  return [sorted.filter((id) => gradeOf(id) === 4), sorted.filter((id) => gradeOf(id) === 5)];
}

/** Window with recommended line-ups. */
export class HeroTeamLineUp extends QF_Window<'HeroTeam/com_lineup'> {
  private type = 0;
  private handler: Callback | null = null;
  private rows: Row[] = [];

  constructor() {
    super('HeroTeam/com_lineup');
    this.MaskClick = false;
    const list = this.view.getChild('lst_item');
    list.setVirtual();
    list.setRenderer(this, this.drawLineUp);
  }

  override onDisplay(record: ComPublicData & Partial<HeroTeamLineUpParam>): boolean {
    if (record.isBack?.()) return false;
    super.onDisplay(record);
    this.type = Number(record.type) === FOR_WISHES ? FOR_WISHES : 0;
    this.handler = record.handler ?? null;
    this.rows = [
      ...TemplateReader.getTemplateArray(TemplateReader.LINEUPRECOMMEND, { type: ROW_TYPES[this.type] }),
    ].sort((a, b) => a.id - b.id);
    this.view.getChild('lst_item').numItems = this.rows.length;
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

  private drawLineUp(index: number, item: UiOf<'HeroTeam/com_lineup.lst_item_item'>): void {
    const row = this.rows[index];
    const heroes = idsOf(row.heroid);
    item.setPage('c_bg', index % 2);
    item.setPage('cState', 0);
    item.getChild('title').text = row.title;
    item.getChild('text_tips').text = row.tips;
    item.getChild('text_gp').text = row.gp;
    item.getChild('text_number').text = row.number;
    item.getChild('text_name').text = idsOf(row.heroid_leader)
      .map((id) => `${heroName(id)} `)
      .join('');
    const list = item.getChild('lst_hero');
    list.itemRenderer = (i: number, slot: UiOf<'Common/Com_Slot_Default'>) => this.drawHero(heroes[i], slot);
    list.numItems = heroes.length;
    const useButton = item.getChild('btn_fighting');
    useButton.getChild('title').text = TemplateReader.getLanguageById(USE_TEXTS[this.type]);
    useButton.enabled = this.type === FOR_WISHES || heroes.every((id) => HeroData.getHeroById(id));
    useButton.offAll(this);
    useButton.onClick(this, this.useLineUp, [row]);
  }

  private drawHero(id: number, slot: UiOf<'Common/Com_Slot_Default'>): void {
    const shown = ComSlot.setComSlot(slot, `${GameDataConfig.COST_TYPE_HERO}:${id}:-1`)
      .setOnClick(false)
      .setCityXW(0)
      .setCityTxt('')
      .setAngleMark(0);
    if (!HeroData.getHeroById(id)) {
      const city = PubLogic.getHeroCityID(id);
      const locked = city > 0 && !ManageBasis.classes.WorldMapData.getCityIsClearance(city);
      shown.showNotObtained(!locked).setAngleMark(locked ? LOCKED_MARK : MISSING_MARK);
      if (locked) shown.setCityXW(1).setCityTxt(TemplateReader.getLanguageById(Text.CLEAR_TO_UNLOCK, [cityName(city)]));
    }
    slot.offAll(this);
    slot.onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { type: 0, selectID: id }));
  }

  private useLineUp(row: Row): void {
    const heroes = idsOf(row.heroid);
    if (this.type === FOR_WISHES) {
      const gradeOf = (id: number) => Number(TemplateReader.getTemplateById(TemplateReader.HERO, id)?.potential);
      const { handler } = this;
      this.handler = null;
      handler?.runWith(...wishesOf(heroes, idsOf(row.heroid_leader), gradeOf, (id) => !!HeroData.getHeroById(id)));
    } else ManageBasis.PanelManage.getPanelById(PanelManageIdx.HERO_TEAM_WND, false)?.addHeroTeamToTeam(heroes);
    this.closeInterface();
  }
}
