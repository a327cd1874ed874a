import { GameDataConfig } from '../../core/GameDataConfig';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';

const { COST_TYPE_HERO, COST_TYPE_ARMY, ITEM_TYPE_HERO_FRAGMENT } = GameDataConfig;

/** Pages of the controller `c_kind`. */
enum Kind {
  ITEM,
  FIGURE,
}

/** Id of the hero whom the reward "type:id:count" gives, or whose souls it gives. 0 for other rewards. */
export function heroOfReward(reward: string): number {
  const [type, id] = reward.split(':').map(Number);
  if (type === COST_TYPE_ARMY) return 0;
  if (type === COST_TYPE_HERO) return id;
  const item = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
  return item?.type === ITEM_TYPE_HERO_FRAGMENT ? Number(item.data.split(':')[0]) : 0;
}

/**
 * Shows the best reward of a window, "type:id:count", as a large picture. A hero's souls appear as the hero himself, in
 * the light of his quality.
 */
export function drawPrize(view: UiOf<'Common/com_prize'>, reward: string): void {
  const [type, id] = reward.split(':').map(Number);
  const hero = heroOfReward(reward);
  const isFigure = hero > 0 || type === COST_TYPE_ARMY;
  view.setPage('c_kind', isFigure ? Kind.FIGURE : Kind.ITEM);
  view.getChild('lod_item').url = isFigure ? '' : ResConfig.getUItemIconUrl(id);
  const { potential: quality } = TemplateReader.getTemplateById(TemplateReader.HERO, hero) ?? {};
  view.getChild('lod_halo').url = quality ? ResConfig.getHeroHaloUrl(quality) : '';
  const figureUrl = hero ? ResConfig.getHeroPicUrl(hero, 'a') : ResConfig.getArmyPicUrl(id, 'b');
  view.getChild('lod_figure').url = isFigure ? figureUrl : '';
}
