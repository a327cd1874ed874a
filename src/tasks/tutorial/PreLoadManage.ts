import { ResConfig } from '../../core/ResConfig';
import { loader, type LoadItem } from '../../engine/Loader';
import { ManageBasis } from '../../core/ManageBasis';
import type { TableIds } from '../../core/TableRows';

/** The only `kind` of files to load in advance. */
export const TUTORIAL = 1;
/** Files with priority 1 are loaded first. */
const LOW_PRIORITY = 2;
const PICTURE = 'image';

const packages = (...names: string[]): LoadItem[] =>
  names.map((name) => ({ url: `${ResConfig.UI_FGPackage}${name}.fui`, type: 'buffer' }));

const backgrounds = (...names: string[]): LoadItem[] =>
  names.map((name) => ({ url: ResConfig.getDialogBg(name), type: PICTURE }));

type Step = TableIds['GUIDE'];

/** Files to load when a step begins, by step id. Later steps show these files for the first time. */
const FILES_BY_STEP: Partial<Record<Step, () => LoadItem[]>> = {
  101: () => packages('WolrdMap', 'HeroTeam'),
  111: () => [
    ...packages('Home'),
    ...[1, 2, 3, 4].map((part): LoadItem => ({
      url: ResConfig.getHomeBgUrl(ManageBasis.classes.BuildData.instance.m_nSkinID, part),
      type: PICTURE,
    })),
  ],
  118: () => [...packages('Pub'), ...backgrounds('tavern')],
};

/** Loads files for later steps while the player still reads the text of the current one. */
export class PreLoadManage {
  static loadCheck(kind: number, step: number): void {
    const files = kind === TUTORIAL ? FILES_BY_STEP[step as Step]?.() : null;
    if (files) loader.load(files.map((item) => ({ ...item, priority: LOW_PRIORITY })));
  }
}
