import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { Setting } from '../../core/settings';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import type { UiLoader } from '../../engine/ui/UiLoader';
import { HeroData } from '../../hero/heroes/HeroData';
import { ComSlot } from '../../ui/widgets/ComSlot';

const ENEMY_FLAG = 1100;
/** The city in the picture. */
const CITY = { picture: 1, grade: 4 };
/** Pages of a hero's controller "c_herostate". */
const MISSING = 1;
const OWNED = 2;

/** The parts of a page that `showCityAndHeroes` fills. */
interface Scene {
  getChild(name: 'lod_monster' | 'lod_city'): UiLoader;
  getChild(name: 'lst_hero'): UiList;
}

/** Shows a city with an enemy flag, and the heroes that are useful in this chapter. */
export function showCityAndHeroes(view: Scene): void {
  view.getChild('lod_monster').url = ResConfig.getLegionFlag(ENEMY_FLAG);
  view.getChild('lod_city').url = ResConfig.getCityIcon(CITY.picture, CITY.grade);
  const ids = splitList(TemplateReader.getGameConfig(Setting.CHAPTER_HEROES)).map(Number);
  const heroes = view.getChild('lst_hero');
  heroes.setRenderer(heroes, (index: number, row: UiOf<'Rise/featured_hero'>) => {
    const id = ids[index];
    row.data = id;
    ComSlot.createEx(row.getChild('slot'), { type: ComSlot.HERO, itemID: id });
    row.setPage('c_herostate', HeroData.inst.getHeroById(id) ? OWNED : MISSING);
  });
  heroes.on('clickitem', heroes, openHero);
  heroes.numItems = ids.length;
}

const openHero = (row: UiOf<'Rise/featured_hero'>) =>
  openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: Number(row.data) });
