import type { PointerInfo } from '../../engine/Input';
import type { UiOf, UiComponent } from '../../engine/ui/UiComponent';
import type { UiList } from '../../engine/ui/UiList';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { teamName } from '../../ui/widgets/teamName';
import type { Fight } from './clashMatches';
import type { EnemyHero } from './GodOfWarMatchEndCom';

/** Pages of the controller `c_state`: which of the two teams has won. */
enum Outcome {
  ATTACKER,
  DEFENDER,
  NOT_FOUGHT,
}

/** Draws a fight between two teams in the report of a match. A tap on its button calls `replay`. */
export function drawFight(row: UiOf<'Arena/god_fight'>, fight: Fight, index: number, replay: () => void): void {
  const hasDarkBackground = index % 2 === 0;
  row.setPage('c_style', hasDarkBackground);
  row.setPage('c_state', outcomeOf(fight));
  row.getChild('text_team').text = teamName(index);
  showHeroes(row.getChild('lst_team'), fight.atkHeroInfo);
  showHeroes(row.getChild('lst_team2'), fight.defHeroInfo);
  const replayButton = row.getChild('btn_replay');
  replayButton.offAll(row);
  replayButton.onClick(row, (info?: PointerInfo) => {
    // The row is part of a match, which hides its fights when it is tapped.
    info?.stop();
    replay();
  });
}

/** A fight without a report has not taken place. */
function outcomeOf({ reportId, winValid }: Fight): Outcome {
  if (['', '0'].includes(reportId)) return Outcome.NOT_FOUGHT;
  return winValid === 1 ? Outcome.ATTACKER : Outcome.DEFENDER;
}

function showHeroes(list: UiList, heroes: readonly EnemyHero[]): void {
  list.itemRenderer = (index: number, slot: UiComponent) => {
    const { heroId, lv, star, heroQuality = 0 } = heroes[index];
    ComSlot.createEx(slot, { type: ComSlot.HERO, itemID: heroId, itemValue: lv, star, potential: heroQuality });
  };
  list.numItems = heroes.length;
}
