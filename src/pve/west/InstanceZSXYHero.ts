import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { UiList } from '../../engine/ui/UiList';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { onClickSetHero, listProps, showGuard } from './westGuards';
import { MOST_GUARDS, securityOf } from './westRules';

const SECURITY_TEXT = 920001;
const POWER_TEXT = 920007;
const CHAPTER_TEXT = 920008;

/** Pages of `c_state` for a chapter, and for the whole window. */
enum GuardsPage {
  GUARDED,
  WITHOUT_GUARDS,
}

/** Pages of `is_show` for a place in a team. */
enum PlacePage {
  HERO,
  EMPTY,
}

/**
 * Guards of the chapters that the player has passed, and the security (in per cent) that they give. Low security makes
 * the enemies stronger.
 */
export class InstanceZSXYHero extends QF_Window<'FuBen/WestHeroDefence'> {
  private chapters: RowOf<typeof TemplateReader.FB_WEST_LIST>[] = [];

  constructor() {
    super('FuBen/WestHeroDefence');
    this.view.getChild('lst_team').setRenderer(this, this.drawChapter);
    this.view.getChild('btn_down').onClick(this, () => InstanceZSXYLogic.sendCampaignSetFbWestTeams(''));
  }

  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    this.update();
    GameEventManager.onMsg(Proto.API.ProtoCampaign_CampaignSetFbWestTeamsReq, this, this.update, []);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  private update(): void {
    const { view } = this;
    const { reached, teams } = InstanceZSXYLogic.data;
    this.chapters = TemplateReader.getTemplateArray(TemplateReader.FB_WEST_LIST).filter(({ id }) => id < reached);
    view.getChild('lst_team').numItems = this.chapters.length;
    listProps(view.getChild('lst_buffEnemy'), InstanceZSXYLogic.data.getBuffEnemyArr(), { areEnemies: true });
    const hasGuards = this.chapters.some(({ id }) => teams[id]);
    view.setPage('c_state', hasGuards ? GuardsPage.GUARDED : GuardsPage.WITHOUT_GUARDS);
  }

  /** Draws a chapter with its security and its guards, and buttons to change them or call them back. */
  private drawChapter(index: number, item: UiOf<'FuBen/WestHeroDefence.lst_team_item'>): void {
    const { id, name, power } = this.chapters[index];
    const strength = InstanceZSXYLogic.data.strengthOf(id);
    item.name = `chapter_${id}`;
    item.setPage('c_state', strength > 0 ? GuardsPage.GUARDED : GuardsPage.WITHOUT_GUARDS);
    item.getChild('title_Rank').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, id, name);
    item.getChild('text_power').text = TemplateReader.getLanguageById2(
      POWER_TEXT,
      ComFunConfig.frameColorCurrAndNeed3(strength, power),
    );
    item.getChild('text_security').text = TemplateReader.getLanguageById2(SECURITY_TEXT, securityOf(strength, power));
    this.listGuards(item.getChild('list_team'), id);
    const changeButton = item.getChild('btn_item1');
    const callBackButton = item.getChild('btn_item0');
    changeButton.offAll(this);
    changeButton.onClick(this, () => onClickSetHero(id));
    callBackButton.offAll(this);
    callBackButton.onClick(this, () => InstanceZSXYLogic.saveHero(id));
  }

  /** Lists the guards of a chapter, with an empty place to add one as long as there is room. */
  private listGuards(list: UiList, chapter: number): void {
    const guards = InstanceZSXYLogic.data.teams[chapter]?.aryValidHeroID ?? [];
    list.itemRenderer = (at: number, cell: UiOf<'FuBen/WestHeroDefence.lst_team_item.list_team_item'>) => {
      const guard = guards[at];
      cell.setPage('is_show', guard ? PlacePage.HERO : PlacePage.EMPTY);
      showGuard(cell.getChild('com_slot'), guard);
      cell.offAll(this);
      if (!guard) cell.onClick(this, () => onClickSetHero(chapter));
    };
    list.numItems = Math.min(MOST_GUARDS, guards.length + 1);
  }
}
