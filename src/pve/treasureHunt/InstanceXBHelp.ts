import { QF_Window } from '../../ui/framework/QF_Window';

/** What the signs on the way mean. */
export class InstanceXBHelp extends QF_Window<'FuBen/com_xunbao_help'> {
  constructor() {
    super('FuBen/com_xunbao_help');
  }
}
