const en = {
  title: 'Install the app',
  install: 'Install',
  installed: 'Installed.',
  steps: {
    ios: ['Tap Share (it may be under ⋯)', 'Choose Add to Home Screen'],
    'android-menu': ['Open the browser menu ⋮', 'Choose Install or Add to home screen'],
    'mac-safari': ['Open File in the menu bar', 'Choose Add to Dock'],
  },
  firefox:
    "This browser can't install apps by itself, but the Progressive Web Apps for Firefox add-on can.",
  firefoxTab: 'You can keep using it in this tab too, even offline.',
  getAddOn: 'Get the add-on',
  beginsEmpty:
    'The installed app begins without your journal. Make a backup first, and restore it there.',
  lookInMenu:
    "Look for Install in the browser menu or the address bar. If it isn't there, this browser can't install the app.",
};
const pl: typeof en = {
  title: 'Zainstaluj aplikację',
  install: 'Zainstaluj',
  installed: 'Zainstalowano.',
  steps: {
    ios: ['Stuknij Udostępnij (może być pod ⋯)', 'Wybierz Do ekranu początkowego'],
    'android-menu': [
      'Otwórz menu przeglądarki ⋮',
      'Wybierz Zainstaluj lub Dodaj do ekranu głównego',
    ],
    'mac-safari': ['Otwórz menu Plik na pasku u góry', 'Wybierz Dodaj do Docka'],
  },
  firefox:
    'Ta przeglądarka sama nie instaluje aplikacji, ale potrafi to dodatek Progressive Web Apps for Firefox.',
  firefoxTab: 'Możesz też dalej używać aplikacji w tej karcie, nawet bez internetu.',
  getAddOn: 'Pobierz dodatek',
  beginsEmpty:
    'Zainstalowana aplikacja zaczyna bez twojego dziennika. Najpierw zrób kopię zapasową, a potem przywróć ją tam.',
  lookInMenu:
    'Poszukaj polecenia Zainstaluj w menu przeglądarki lub na pasku adresu. Jeśli go nie ma, ta przeglądarka nie może zainstalować aplikacji.',
};

export const texts = LOCALE === 'pl' ? pl : en;
