/*
 * Works out how far a temple has got in the running season and draws its button to match.
 * `stateOf` derives the state from `PantheonData`, and `drawTemple` takes it as an argument, so
 * the caller must pass the state of the same temple. The state then decides which of the opening
 * time, the invitation and the winner are filled in.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { DAY } from '../../core/day';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiButton } from '../../engine/ui/UiButton';
import { LegionData } from '../../legion/LegionData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { PantheonData } from './PantheonData';

const FIGHT_NOW_TEXT = 702096;
const WORSHIP_TEXT = 701039;
const OPENS_IN_TEXT = 702274;

/** Pages of a temple's controller `c_state`. */
export enum TempleState {
  /**
   * The numbers 0 to 3 go to `setPage` as they are, so their order must match the pages of the
   * controller.
   */
  LOCKED,
  OPEN,
  HAS_WINNER,
  NO_WINNER,
}

export function stateOf(temple: number): TempleState {
  const { inst } = PantheonData;
  // This test comes first: a temple whose turn has not come is locked, whatever its ranking holds.
  if (temple > inst.templeId) return TempleState.LOCKED;
  if (!inst.getPantheonEnd(temple)) return TempleState.OPEN;
  return inst.ranking(temple).length ? TempleState.HAS_WINNER : TempleState.NO_WINNER;
}

/** Draws a temple of the pantheon: when it opens, that it is open, or who has won it. */
export function drawTemple(button: UiButton<'Arena/temple'>, temple: number, state: TempleState): void {
  const { inst } = PantheonData;
  button.icon = ResConfig.getPantheonCityIcon(temple);
  button.getChild('lod_emblem').url = ResConfig.getPantheonCityIcon2(temple);
  button.title = TemplateReader.getTemplateById(TemplateReader.PANTHEON, temple)?.name ?? '';
  button.setPage('c_state', state);

  if (state === TempleState.LOCKED) {
    const seconds = inst.getPantheonNewTime(temple);
    // A wait of exactly one day still shows the countdown; one second more gives the general text.
    const opensWithinDay = seconds <= DAY;
    button.getChild('text_openTime').text = opensWithinDay
      ? TemplateReader.getLanguageById2(OPENS_IN_TEXT, ComFunConfig.frameTime(seconds))
      : TemplateReader.getLanguageById(Text.NOT_OPEN);
  }

  // Invites the player to fight or to worship the winner.
  const canFight = state === TempleState.OPEN && inst.getChallengeTimes() > 0;
  const canWorship = state === TempleState.HAS_WINNER && inst.IsNotWorshippedIdx(temple);
  const invitation = button.getChild('com_tips');
  invitation.visible = canFight || canWorship;
  // The two reasons need different states, so they never hold together, and `canFight` alone picks
  // the text.
  invitation.title = invitation.visible ? TemplateReader.getLanguageById(canFight ? FIGHT_NOW_TEXT : WORSHIP_TEXT) : '';

  const winner = state === TempleState.HAS_WINNER ? inst.ranking(temple)[0] : undefined;
  if (!winner) return;
  button.getChild('text_name').text = LegionData.getLegName(winner.name, winner.factionUid);
  PlayerHeadFrameLogic.showHeadOf(button.getChild('com_playerHead'), winner.icon);
}
