// Point d'entrée du travailleur de service, servi à `/sw.js` : une application installée ne le
// cherche nulle part ailleurs, cette adresse ne change donc jamais.
import type { Portee } from './portee';
import { installerTravailleur } from './travailleur';

installerTravailleur(self as unknown as Portee);
