import { ManageBasis } from '../../core/ManageBasis';
import { ResConfig } from '../../core/ResConfig';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiObject } from '../../engine/ui/UiObject';
import { medalPage } from './medals';

// What the rankings have in common: the winner beside the list, and the background, laurels and portrait of each row.

/** Portrait of players who have not chosen one. */
const FIRST_HERO = 1001;
const FREE_RANK_ALPHA = 0.6;

/** Pages of the controller `c_look`. */
enum Look {
  PLAIN,
  FIRST,
  /** The player's entry in the list. */
  LISTED,
  /** The player's separate row below the list. */
  OWN,
  UNRANKED,
}

/** Pages of the controller `c_face`. */
enum Face {
  NONE,
  PORTRAIT,
  INITIAL,
}

/** Pages of the controller `c_kind`. */
enum Winner {
  LORD,
  LEGION,
  NAME,
  NOBODY,
}

interface PlaceLook {
  /** From 1; 0 for a player who is not ranked. */
  rank: number;
  /** Name of the player, whose initial replaces an unknown portrait. '' for a free place. */
  name?: string;
  /** Portrait as "hero:frame", or "own" for the player himself. Undefined if the ranking has no portraits. */
  portrait?: string;
  /** Whether a player or legion holds the rank. Given by rows that draw a portrait or flag themselves. */
  isHeld?: boolean;
  /** Whether this is the entry of the player, his legion or his server. By default, that of the portrait "own". */
  isOwn?: boolean;
  /** Whether this is the separate row for the player below the list. */
  isOwnRow?: boolean;
}

/**
 * Draws the laurels and the portrait of a row, and the special background of the first rank and of the player's own row.
 * The player's entry in the list only has a thin edge, so that it differs from his own row below the list.
 * A row without name and portrait shows no face.
 */
export function drawPlaceLook(part: UiOf<'Common/rank_place'>, place: PlaceLook): void {
  const { rank, name = '', portrait } = place;
  part.setPage('c_look', lookOf(place));
  part.setPage('c_rank', medalPage(rank));

  part.setPage('c_face', portrait ? Face.PORTRAIT : name ? Face.INITIAL : Face.NONE);
  // Names can begin with the tag of a legion, such as "[WLF]Aldric".
  part.getChild('text_initial').text = [...name.replace(/^(\[[^\]]*\])+/, '')][0]?.toUpperCase() ?? '';
  const { PlayerHeadFrameLogic } = ManageBasis.classes;
  if (portrait === 'own') PlayerHeadFrameLogic.updateHead(part.getChild('com_face'));
  else if (portrait) PlayerHeadFrameLogic.showHeadOf(part.getChild('com_face'), portrait);
}

function lookOf({ rank, name, portrait, isHeld = !!name || !!portrait, isOwn, isOwnRow }: PlaceLook): Look {
  if (isOwnRow) return rank > 0 ? Look.OWN : Look.UNRANKED;
  if (rank === 1 && isHeld) return Look.FIRST;
  return (isOwn ?? portrait === 'own') ? Look.LISTED : Look.PLAIN;
}

/** Dims a text in the row of a rank that nobody holds. */
export function dimFreeRank(text: UiObject, isHeld: boolean): void {
  text.alpha = isHeld ? 1 : FREE_RANK_ALPHA;
}

interface FirstPlace {
  name: string;
  score: string | number;
  /** Portrait as "hero:frame", or "own" for the player himself. Undefined if the ranking has no portraits. */
  portrait?: string;
  /** Flag of a legion, as "background:sign:colour". */
  flag?: string;
}

/**
 * Shows who holds the first place, as the hero of his portrait or as the flag of a legion. If neither is known, a trophy
 * is shown.
 */
export function showWinner(panel: UiOf<'Common/rank_winner'>, winner: FirstPlace | null | undefined): void {
  const { name = '', score = '', portrait, flag } = winner ?? {};
  panel.getChild('text_name').text = name;
  panel.getChild('text_score').text = String(score);
  if (flag) ManageBasis.LegionLogic.updateLeginFlag(panel.getChild('com_flag'), flag);
  const hero = portrait === 'own' ? ManageBasis.CharData.getHeadId : Number(portrait?.split(':')[0]);
  panel.getChild('lod_lord').url = portrait ? ResConfig.getHeroHalfUrl(hero || FIRST_HERO) : '';
  panel.setPage('c_kind', winnerKind(winner));
}

function winnerKind(winner: FirstPlace | null | undefined): Winner {
  if (!winner) return Winner.NOBODY;
  if (winner.flag) return Winner.LEGION;
  return winner.portrait ? Winner.LORD : Winner.NAME;
}
