import { ResConfig } from '../../core/ResConfig';
import { loader, type LoadItem } from '../../engine/Loader';
import { ManageBasis } from '../../core/ManageBasis';

const TUTORIAL = 1;
const PICTURE = 'image';

const packages = (...names: string[]): LoadItem[] =>
  names.map((name) => ({ url: `${ResConfig.UI_FGPackage}${name}.fui`, type: 'buffer' }));

const places = (...names: string[]): LoadItem[] =>
  names.map((name) => ({ url: ResConfig.getDialogBg(name), type: PICTURE }));

/** What the step after the next ones shows for the first time. */
const NEEDS: Record<number, () => LoadItem[]> = {
  101: () => packages('WolrdMap', 'HeroTeam'),
  110: () => [
    ...packages('Home'),
    ...[1, 2, 3, 4].map((part): LoadItem => ({
      url: ResConfig.getHomeBgUrl(ManageBasis.classes.BuildData.instance.m_nSkinID, part),
      type: PICTURE,
    })),
  ],
  118: () => [...packages('Pub'), ...places('tavern')],
  140: () => packages('Hero3'),
};

/** Brings pictures while the player still reads. */
export class PreLoadManage {
  static loadCheck(kind: number, step: number): void {
    if (kind !== TUTORIAL || !Object.hasOwn(NEEDS, step)) return;
    loader.load(NEEDS[step]().map((item) => ({ ...item, priority: 2 })));
  }
}
