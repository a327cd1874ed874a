import { QF_Window } from '../../ui/framework/QF_Window';

/** Explains the symbols on the map. */
export class InstanceXBHelp extends QF_Window<'FuBen/com_xunbao_help'> {
  constructor() {
    super('FuBen/com_xunbao_help');
  }
}
