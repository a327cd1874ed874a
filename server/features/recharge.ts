import { on } from '../handlers';
import { refuse } from '../Refusal';

const NO_PAYMENT = 1003039;

/** This server has no way to take money: nobody has bought anything, and every order is refused. */
on('ProtoPlayer_PlayerRechargeInfoReq', () => ({ infos: [], firstWeek: 0, firstWeekTime: 0 }));
on('ProtoPlayer_PlayerRechargeReq', () => refuse(NO_PAYMENT));
