import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { InstanceZSXYLogic } from './InstanceZSXYLogic';
import { onClickSetHero, listProps, showGuard } from './westGuards';
import { MOST_GUARDS, securityOf } from './westRules';

const SECURITY_TEXT = 920001;
const POWER_TEXT = 920007;
const CHAPTER_TEXT = 920008;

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
    listProps(view.getChild('lst_buffEnemy'), InstanceZSXYLogic.data.getBuffEnemyArr(), true);
    view.setPage('c_state', this.chapters.some(({ id }) => teams[id]) ? 0 : 1);
  }

  private drawChapter(index: number, item: UiOf<'FuBen/WestHeroDefence.lst_team_item'>): void {
    const { id, name, power } = this.chapters[index];
    const strength = InstanceZSXYLogic.data.strengthOf(id);
    item.name = `chapter_${id}`;
    item.setPage('c_state', strength > 0 ? 0 : 1);
    item.getChild('title_Rank').text = TemplateReader.getLanguageById2(CHAPTER_TEXT, id, name);
    item.getChild('text_power').text = TemplateReader.getLanguageById2(
      POWER_TEXT,
      ComFunConfig.frameColorCurrAndNeed3(strength, power),
    );
    item.getChild('text_security').text = TemplateReader.getLanguageById2(SECURITY_TEXT, securityOf(strength, power));
    const guards = InstanceZSXYLogic.data.teams[id]?.aryValidHeroID ?? [];
    const list = item.getChild('list_team');
    list.itemRenderer = (at: number, cell: UiOf<'FuBen/WestHeroDefence.lst_team_item.list_team_item'>) => {
      cell.setPage('is_show', guards[at] ? 0 : 1);
      showGuard(cell.getChild('com_slot'), guards[at]);
      cell.offAll(this);
      if (!guards[at]) cell.onClick(this, () => onClickSetHero(id));
    };
    list.numItems = Math.min(MOST_GUARDS, guards.length + 1);
    const set = item.getChild('btn_item1');
    const clear = item.getChild('btn_item0');
    set.offAll(this);
    set.onClick(this, () => onClickSetHero(id));
    clear.offAll(this);
    clear.onClick(this, () => InstanceZSXYLogic.saveHero(id));
  }
}
