import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { Requests } from '../../core/Requests';
import { Proto, type Reply } from '../../proto/Proto';
import { FBInteriorLogic, ALL_CARDS_FIELD } from './FBInteriorLogic';
import { interiorModes, ModePart } from './interiorModes';
import { countFields, FBInteriorID } from './interiorRules';
import { sweepResult } from './sweepResult';

// Request that sweeps game modes (gives rewards without a battle)

const { API } = Proto;

/** Text of the last request for the endless trial. The result window needs it to show a heading for each swept part. */
let strSSMJInfo = '';

/**
 * Text that requests sweeps of a mode: its settings, with the number of sweeps in place of the attempts to buy. In
 * the hero trials, "101_3_1_0" means three sweeps of stage 101 that turn over all reward cards. The endless trial has
 * two numbers of `sweeps`: for its normal stages, and for its elite stages. Returns null if no team can fight.
 */
export function mopupText(id: number, sweeps: number[], turnsCards = FBInteriorLogic.turnsAllCards): string | null {
  const mode = interiorModes.get(id);
  const fields = FBInteriorLogic.fields(id);
  if (mode?.stage) fields[0] = String(FBInteriorLogic.stageOf(id));
  countFields(id).forEach((position, part) => (fields[position] = String(sweeps[part] ?? 0)));
  const isHeroTrial = id === FBInteriorID.SCDB;
  if (isHeroTrial) fields[ALL_CARDS_FIELD] = turnsCards ? '1' : '0';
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
  Requests.send(API.ProtoPlayer_PlayerInteriorMopupReq, { atkInfo }, { once: true, wait: 2 });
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
  FBInteriorLogic.changed();
}
