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
import { rowStates } from '../rowStates';

/** Window with heroes, grouped by type, whose souls are on sale during the event. */
export class ActivityGatherHero extends ActivityWindow<'ActivityOpen/GatherHero_main'> {
  protected override readonly ignoresEarlyTaps = true;
  protected override readonly closesAtEnd = true;

  constructor() {
    super('ActivityOpen/GatherHero_main');
    this.view.getChild('lst_type').on('clickitem', this, () => {
      this.binding.update();
      this.view.getChild('lst_item').scrollToView(0);
    });
    this.view.getChild('btn_fight').onClick(this, () => {
      const kind = this.kinds[this.page];
      if (kind) CampaginLogic.viewCommendReq(BattleType.COMBAT_TYPE_LINEUP, kind.instanceid);
    });
  }

  private get kinds() {
    return TemplateReader.getTemplateArray(TemplateReader.GATHER_HERO_TYPE);
  }

  private get page(): number {
    return Math.max(this.view.getChild('lst_type').selectedIndex, 0);
  }

  override onDisplay(record: Parameters<ActivityWindow['onDisplay']>[0]): boolean {
    this.view.getChild('lst_type').selectedIndex = 0;
    if (!super.onDisplay(record)) return false;
    GameEventManager.event(GameEventType.UPDATE_FUNICON_GATHERHEROREDP);
    return true;
  }

  refresh(activity: ActivityInfo): void {
    const { kinds, page, view } = this;
    const tabs = view.getChild('lst_type');
    tabs.setRenderer(this, this.onRenderTab);
    tabs.numItems = kinds.length;
    tabs.selectedIndex = page;
    const heroes = rowStates(activity)
      .filter(({ row }) => Number(row.type) === page + 1)
      .sort((a, b) => Number(a.row.sort) - Number(b.row.sort));
    const list = view.getChild('lst_item');
    list.setRenderer(this, (index: number, item: UiOf<'ActivityOpen/GatherHero_main.lst_item_item'>) => {
      const { id, row, left } = heroes[index];
      const heroId = Number(row.hero);
      const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
      const souls = CharData.getResValue(Number(hero?.needSoul));
      const needed = HeroData.getNeedSoulNum(heroId);
      item.name = `hero_${heroId}`;
      item.setPage('cState', HeroData.getHeroById(heroId) ? 0 : 1);
      item.setPage('type', activity.mapItem.has(id) && !left);
      item.getChild('com_icon').url = ResConfig.getHeroPicUrl(heroId, 'a');
      item.getChild('text_name').text = hero?.name ?? '';
      item.getChild('text_desc').text = String(row.desc);
      const bar = item.getChild('bar_own');
      [bar.max, bar.value] = needed ? [needed, souls] : [1, 1];
      item.getChild('text_souls').text = needed ? `${souls}/${needed}` : '';
      item.offAll(this);
      item.onClick(this, () =>
        openPanel(PanelManageIdx.HERO_SHARE_BUY, {
          shareType: 1,
          id: heroId,
          isMax: true,
          activity: true,
          activityId: activity.activityId,
          gatherHeroId: id,
        }),
      );
    });
    list.numItems = heroes.length;
  }

  private onRenderTab(index: number, item: UiOf<'ActivityOpen/GatherHero_main.lst_type_item'>): void {
    const { type, dec } = this.kinds[index];
    item.text = type;
    item.getChild('text_name').text = dec;
  }
}
