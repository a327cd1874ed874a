import { CampaginLogic } from '../../battle/CampaginLogic';
import { BattleType } from '../../core/BattleType';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import type { ActivityInfo } from '../ActivityInfo';
import { ActivityWindow } from '../ActivityWindow';
import { type RowState, rowStates } from '../rowStates';

type HeroItem = UiOf<'ActivityOpen/GatherHero_main.lst_item_item'>;

/** Pages of the controller `cState`. */
enum HeroState {
  OWNED,
  MISSING,
}

/** Window with heroes, grouped by type, whose souls are on sale during the event. */
export class ActivityGatherHero extends ActivityWindow<'ActivityOpen/GatherHero_main'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesAtEnd = true;

  constructor() {
    super('ActivityOpen/GatherHero_main');
    this.view.getChild('lst_type').on('clickitem', this, () => {
      this.binding.refreshView();
      this.view.getChild('lst_item').scrollToView(0);
    });
    this.view.getChild('btn_fight').onClick(this, () => {
      const group = this.groups[this.page];
      if (group) CampaginLogic.viewCommendReq(BattleType.COMBAT_TYPE_LINEUP, group.instanceid);
    });
  }

  /** Groups of heroes, such as "Riders". Each has a tab, and a battle in which the player sees them fight. */
  private get groups() {
    return TemplateReader.getTemplateArray(TemplateReader.GATHER_HERO_TYPE);
  }

  /** Index of the selected group. */
  private get page(): number {
    return Math.max(this.view.getChild('lst_type').selectedIndex, 0);
  }

  override onDisplay(record: Parameters<ActivityWindow['onDisplay']>[0]): boolean {
    this.view.getChild('lst_type').selectedIndex = 0;
    if (!super.onDisplay(record)) return false;
    // Removes the red dot from the activity's icon, because the player has looked at the activity today.
    GameEventManager.event(GameEventType.UPDATE_FUNICON_GATHERHEROREDP);
    return true;
  }

  /** Lists the heroes of the selected group. */
  refresh(activity: ActivityInfo): void {
    const { groups, page, view } = this;
    const tabs = view.getChild('lst_type');
    tabs.setRenderer(this, this.onRenderTab);
    tabs.numItems = groups.length;
    tabs.selectedIndex = page;
    // The table numbers the groups from 1.
    const offers = rowStates(activity)
      .filter(({ row }) => Number(row.type) === page + 1)
      .sort((a, b) => Number(a.row.sort) - Number(b.row.sort));
    const list = view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: HeroItem) => this.drawHero(item, activity, offers[index]));
    list.numItems = offers.length;
  }

  /** Draws a hero and how many of his souls the player has. A tap opens the window that sells his souls. */
  private drawHero(item: HeroItem, { activityId, mapItem }: ActivityInfo, { id, row, left }: RowState): void {
    const heroId = Number(row.hero);
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    const isSoldOut = mapItem.has(id) && !left;
    item.name = `hero_${heroId}`;
    item.setPage('cState', HeroData.getHeroById(heroId) ? HeroState.OWNED : HeroState.MISSING);
    item.setPage('type', isSoldOut);
    item.getChild('com_icon').url = ResConfig.getHeroPicUrl(heroId, 'a');
    item.getChild('text_name').text = hero?.name ?? '';
    item.getChild('text_desc').text = String(row.desc);
    drawSouls(item, CharData.getResValue(Number(hero?.needSoul)), HeroData.getNeedSoulNum(heroId));
    item.offAll(this);
    item.onClick(this, () =>
      openPanel(PanelManageIdx.HERO_SHARE_BUY, {
        id: heroId,
        isMax: true,
        activity: true,
        activityId,
        gatherHeroId: id,
      }),
    );
  }

  private onRenderTab(index: number, item: UiOf<'ActivityOpen/GatherHero_main.lst_type_item'>): void {
    const { type: title, dec: description } = this.groups[index];
    item.text = title;
    item.getChild('text_name').text = description;
  }
}

/** Shows how many souls of a hero the player has and needs. A hero who needs no more souls has a full bar. */
function drawSouls(item: HeroItem, souls: number, soulsNeeded: number): void {
  const bar = item.getChild('bar_own');
  [bar.max, bar.value] = soulsNeeded ? [soulsNeeded, souls] : [1, 1];
  item.getChild('text_souls').text = soulsNeeded ? `${souls}/${soulsNeeded}` : '';
}
