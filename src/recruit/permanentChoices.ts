import { heroName } from '../core/names';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { getOptionalValue, isOptionalLock, sendOptionalHero } from './optionalHeroes';
import { PubData } from './PubData';
import { PubTab } from './PubTab';

// Some SSS heroes are locked: they join the senior pool only if the player chooses them for good, which he can do at
// some recruit levels.

const CHOICE_WAITS_TEXT = 110302;
const NEXT_CHOICE_TEXT = 110303;
const CHOICE_IS_FINAL_TEXT = 110282;
const ALREADY_CHOSEN_TEXT = 110304;

/** Number of heroes that the player can still choose permanently for the pool `tab`. */
export const choicesLeft = (tab: PubTab): number =>
  tab === PubTab.Senior ? getOptionalValue() - PubData.current.m_aryOptionalHero.length : 0;

export const mustChoose = (tab: PubTab): boolean => choicesLeft(tab) > 0;

/** Whether a hero can only join the pool by a permanent choice, and the player has none to make now. */
export const isLocked = (tab: PubTab, id: number): boolean =>
  tab === PubTab.Senior && !mustChoose(tab) && isOptionalLock(id);

/** Sorts heroes by their ids, with the locked ones at the end. */
export function lockedLast(heroes: readonly number[]): number[] {
  const lockRank = (hero: number) => Number(isOptionalLock(hero));
  return [...heroes].sort((a, b) => lockRank(a) - lockRank(b) || a - b);
}

/** Says how many heroes the player can choose now, or which recruit level allows the next choice. */
export function choiceText(tab: PubTab): string {
  const { m_aryOptionalHero: chosenHeroes, m_aryOptionalLv: choiceLevels } = PubData.current;
  if (mustChoose(tab)) return TemplateReader.getLanguageById(CHOICE_WAITS_TEXT, [choicesLeft(tab)]);
  const hasFurtherChoices = tab === PubTab.Senior && chosenHeroes.length < choiceLevels.length;
  return hasFurtherChoices ? TemplateReader.getLanguageById(NEXT_CHOICE_TEXT, [choiceLevels[chosenHeroes.length]]) : '';
}

/** Asks whether the hero shall join the player's senior pool. This cannot be undone. */
export function choosePermanently(id: number): void {
  const canBeChosen = isOptionalLock(id);
  if (!canBeChosen) {
    prompt(ALREADY_CHOSEN_TEXT);
    return;
  }
  openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
    content: TemplateReader.getLanguageById(CHOICE_IS_FINAL_TEXT, [heroName(id)]),
    okHandler: Callback.of(null, () => sendOptionalHero(id)),
  });
}
