import { Component } from '@angular/core';

/** Le logo de WhatsApp, de la couleur du texte qui l'entoure. */
@Component({
  selector: 'w-logo-whatsapp',
  template: `<svg viewBox="0 0 24 24" fill="currentColor">
    <path
      d="M2 22L3.4 17.1A10 10 0 1 1 6.9 20.6ZM7.4 18.7A8.1 8.1 0 1 0 5.3 16.6L4.5 19.5ZM7.3 8.1L8.7 6.9Q9.2 6.5 9.6 7L10.9 8.9Q11.2 9.4 10.8 9.8L10.1 10.6Q9.9 10.9 10.1 11.2Q11 12.9 12.8 13.9Q13.1 14.1 13.4 13.9L14.2 13.2Q14.6 12.8 15.1 13.1L17 14.4Q17.5 14.8 17.1 15.3L15.9 16.7Q15.2 17.4 14.2 17.2Q8.7 15.9 6.8 9.8Q6.6 8.7 7.3 8.1Z"
    />
  </svg>`,
  styles: `
    :host {
      display: inline-flex;
      flex: none;
      width: 18px;
      height: 18px;
    }
  `,
  host: { 'aria-hidden': 'true' },
})
export class LogoWhatsapp {}
