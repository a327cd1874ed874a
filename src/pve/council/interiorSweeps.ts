import { FunctionManage } from '../../core/FunctionManage';
import { FunctionManageIdx } from '../../core/FunctionManageIdx';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests, Wait } from '../../core/Requests';
import { TemplateReader } from '../../core/TemplateReader';
import { Proto, type Reply } from '../../proto/Proto';
import { FBInteriorLogic } from './FBInteriorLogic';
import { interiorModes, ModePart } from './interiorModes';
import { countFields, FBInteriorID } from './interiorRules';

// Request that sweeps game modes (gives rewards without a battle)

const { API } = Proto;
const { SCDB: HERO_TRIALS } = FBInteriorID;
const CRITICAL_TEXT = 919007;
/**
 * Position of a "1" or "0" in the settings of the hero trials: whether a sweep turns over all reward cards, not only the
 * free ones.
 */
const ALL_CARDS_FIELD = 2;
/** Position of a "1" or "0" in the same settings: whether this choice is used without asking the player again. */
const DO_NOT_ASK_FIELD = 3;

/** Text of the last request for the endless trial. The result window needs it to show a heading for each swept part. */
let strSSMJInfo = '';

/**
 * Text that requests sweeps of a mode: its settings, with the number of sweeps in place of the attempts to buy. In
 * the hero trials, "101_3_1_0" means three sweeps of stage 101 that turn over all reward cards. The endless trial has
 * two numbers of `sweeps`: for its normal stages, and for its elite stages. Returns null if no team can fight.
 */
export function mopupText(id: number, sweeps: number[], turnsCards = turnsAllCards()): string | null {
  const mode = interiorModes.get(id);
  // The player's settings for this mode.
  const fields = FBInteriorLogic.settingsOf(id);
  const hasStages = !!mode?.stage;
  if (hasStages) fields[0] = String(FBInteriorLogic.sweptStage(id));
  // `countFields` returns where the numbers of sweeps stand in this mode's text.
  countFields(id).forEach((position, part) => (fields[position] = String(sweeps[part] ?? 0)));
  if (id === HERO_TRIALS) fields[ALL_CARDS_FIELD] = turnsCards ? '1' : '0';
  if (!mode?.teams) return fields.join('_');
  // The legion boss is really fought, so this request ends with the teams.
  const teams = mode.teams(sweeps[0]);
  return teams && [...fields, teams].join('_');
}

/** Text of the request for all sweeps that the player's settings allow; null if no team can fight. */
export function getMopupInfo(id: number, turnsCards?: boolean): string | null {
  const positions = countFields(id);
  const hasElitePart = positions.length > 1;
  const sweeps = positions.map((_position, part) =>
    FBInteriorLogic.getMopupValue(id, hasElitePart ? part : ModePart.ALL),
  );
  return mopupText(id, sweeps, turnsCards);
}

export function sendPlayerInteriorMopupReq(atkInfo: Record<number, string>): void {
  strSSMJInfo = atkInfo[FBInteriorID.SSMJ] ?? '';
  Requests.send(API.ProtoPlayer_PlayerInteriorMopupReq, { atkInfo }, { once: true, wait: Wait.BLOCKED_INPUT });
}

/** Shows the rewards of the swept modes in the order of their ids. */
export function recvPlayerInteriorMopupReq({ awards }: Reply<'ProtoPlayer_PlayerInteriorMopupReq'>): void {
  const data = Object.entries(awards)
    .sort(([a], [b]) => Number(a) - Number(b))
    .flatMap(([id, { awards: rewards, crits }]) =>
      rewards ? [sweepResult(Number(id), rewards, crits, strSSMJInfo)] : [],
    );
  if (!data.length) return;
  openPanel(PanelManageIdx.COMMON_OBTAIN_SWAP, { data });
  FBInteriorLogic.raiseUpdate();
}

/**
 * Entry of the result window for a swept mode: its name, its rewards and a note such as "Critical ×2" if the rewards
 * were multiplied by luck. Only the endless trial has several parts, each with its own name and factor;
 * `endlessRequest` is the text of the request for it.
 */
function sweepResult(id: number, rewardStr: string, factorsOfParts: readonly number[], endlessRequest: string) {
  const modeName = TemplateReader.getTemplateById(TemplateReader.FB_INTERIOR, id)?.name ?? '';
  const parts = sweptParts(id, modeName, endlessRequest);
  const notes = parts.map(({ part }) => {
    const factor = factorsOfParts[part];
    return factor > 0 ? TemplateReader.getLanguageById2(CRITICAL_TEXT, factor) : '';
  });
  return {
    idx: 0,
    rewardStr,
    tisp: parts.map(({ name }) => name).join('\n'),
    topRightPrompt: notes.join('\n'),
  };
}

/**
 * The parts of the endless trial that a request has swept. Other modes are a single part with their own name.
 */
function sweptParts(id: number, modeName: string, request: string): { part: number; name: string }[] {
  const wholeMode = [{ part: 0, name: modeName }];
  if (id !== FBInteriorID.SSMJ) return wholeMode;
  const sweepsOfParts = request.split('_').map(Number);
  const endlessParts = [FunctionManageIdx.INSTANCE_WJSL, FunctionManageIdx.INSTANCE_WJELITE].flatMap((modeId, part) =>
    sweepsOfParts[part] > 0 ? [{ part, name: FunctionManage.inst.getMixFunctionTm(modeId)?.name ?? '' }] : [],
  );
  // There are no parts here if a later request has been sent before the reply arrived.
  return endlessParts.length ? endlessParts : wholeMode;
}

// The reward cards that the player gets for sweeps of the hero trials

/** The player's last choice: whether he turns over all cards, and whether he is not asked again. */
export function lastCardChoice(): { turnsAll: boolean; doesNotAskAgain: boolean } {
  const settings = FBInteriorLogic.settingsOf(HERO_TRIALS);
  return { turnsAll: settings[ALL_CARDS_FIELD] === '1', doesNotAskAgain: settings[DO_NOT_ASK_FIELD] === '1' };
}

/** Whether sweeps turn over all reward cards without asking the player. */
export function turnsAllCards(): boolean {
  const { turnsAll, doesNotAskAgain } = lastCardChoice();
  return turnsAll && doesNotAskAgain;
}

export function saveCardChoice(turnsAll: boolean, doesNotAskAgain: boolean): void {
  FBInteriorLogic.setSetting(HERO_TRIALS, ALL_CARDS_FIELD, Number(turnsAll));
  FBInteriorLogic.setSetting(HERO_TRIALS, DO_NOT_ASK_FIELD, Number(doesNotAskAgain));
}
