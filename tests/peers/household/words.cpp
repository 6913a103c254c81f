/*
 * Holds the phrases of two languages and joins them into titles, plots and names for a demo
 * household. Each table is cut from strings whose items stand between `|` signs; both tables are
 * made at the first call of `of()` and shared from then on. `title()` is plain arithmetic: the
 * same number gives the same words, with towns in front once the pairs of phrases run out.
 * `plot()` and `person()` draw from the caller's dice instead, so the order of their draws is part
 * of the result.
 */
#include "peers/household/words.h"

namespace {

// Splits a table at each `|`, so no item may hold that sign, and one `|` too many gives an empty
// item that counts in the lengths `title()` works with. The literals are read as UTF-8, which the
// French accents and the dashes in the sports programmes need. The `~` between a programme's title
// and its description stays in place for whoever reads `shows`.
QStringList list(const char* items) { return QString::fromUtf8(items).split(u'|'); }

// The lengths matter as much as the words: 47 subjects and 41 settings give 1,927 titles, and 11
// with 13 give 143 for children. A phrase that is added, removed or moved changes which title a
// number gets. Every subject has to read well before every setting, as `title()` joins each with
// each in the end.
Words english() {
  // Deeds carry no full stop, since `plot()` adds it, while twists and descriptions bring their
  // own. `shows` is read by position, so its two empty lists keep the places of their themes:
  // without them the documentaries would move from index 4 to 3, and the concerts from 6 to 4.
  return {
      .subjects =
          list("The Keeper|A Winter|The Last Train|The Cartographer|Shadows|The Quiet Man|A House|"
               "The Ninth Witness|Letters|The Beekeeper|Strangers|The Long Road|A Thief|The Choir|"
               "The Wolf|Kings|The Orchard|Ashes|The Ferryman|A Stranger|The Signal|Daughters|"
               "The Lighthouse|Murder|The Astronomer|Three Days|The Garden|Echoes|The Understudy|"
               "A Promise|The Pilot|Ghosts|The Clockmaker|One Night|The Crown|Rain|The Hunter|"
               "A Waltz|The Bridge|Fire|The Heiress|Silence|The Smuggler|Two Sisters|The Verdict|"
               "A Summer|The Glass Door"),
      .settings = list(
          "of the North|at Low Tide|on Pier Street|in the Fog|Before Dawn|of Salt Meridian|"
          "Under the Ice|at Villa Rosa|of Harrow Pines|in Lisbon|Beyond the Ridge|at Midnight|"
          "of Cinder Valley|After the Storm|from Vela|in Exile|of the Ninth Moon|by the River|"
          "Without a Name|in October|at the Border|of Iron Mesa|Below the Kelp|for Ines|"
          "on the Moor|of Nowhere Road|in the Dunes|at World's End|Among the Reeds|of Ember Bay|"
          "in Blue|Across the Lake|of the Deep|on Platform Six|Behind the Wall|in Winter Light|"
          "of Kestrel Down|Between Two Seas|at Slack Water|Over the Glacier|of Marble & Rust"),
      .kidsSubjects = list("Captain Marmalade|Otto the Owl|Pip & Poppy|The Tin Astronomer|"
                           "Little Juniper|Bramble Bear|Lemon the Cat|Professor Puffin|Milo|"
                           "The Button Gang|Tilly Turtle"),
      .kidsSettings = list("and the Lost Kite|on the Moon|at the Seaside|Saves Christmas|"
                           "and the Paper Dragon|in Cloud Town|on Treasure Hill|"
                           "and the Big Sneeze|Under the Sea|at the Circus|in the Snow|"
                           "and the Night Bus|in the Jungle"),
      .heroes = list("A retired mountain guide|A young coroner|A disgraced conductor|"
                     "The last keeper of a lighthouse|A night nurse|A small-time forger|"
                     "An astronomer who is losing her sight|A ferry captain|A village teacher|"
                     "A detective on her final case|A widowed beekeeper"),
      .deeds = list("returns to the island after twenty years|finds a letter that was never sent|"
                    "agrees to one last job|takes in a stranger who remembers nothing|"
                    "follows a signal that nobody else can hear|inherits a house full of debts|"
                    "sets out to cross the country on foot|is the only witness to a vanishing"),
      .twists = list("By morning, the whole town has a reason to lie.|"
                     "Winter is closing the only road out.|"
                     "What begins as a favour turns into the story of a lifetime.|"
                     "Somebody has been waiting for exactly that.|"
                     "The truth lies closer to home than anyone would like.|"
                     "There are six days left to put things right."),
      .kidsPlots = list("A small hero, a big map and a picnic that has to arrive before sunset.|"
                        "Everyone says it can't be done, so the friends do it together.|"
                        "Something is snoring in the attic, and it would like some pancakes."),
      .firstNames = list("Mara|Caspian|Ines|Otis|Nora|Elliot|Priya|Tomas|Hazel|Idris|Wren|Felix"),
      .lastNames = list("Devine|Roe|Ashgrove|Okafor|Lindqvist|Marlowe|Tennant|Quill|Harker|Vale"),
      .episodes = list("The Arrival|Low Water|Old Debts|A Knock at the Door|The Long Night|"
                       "Crossing|What the River Knew|Small Mercies|The Offer|Thaw|No Way Back|"
                       "Homecoming|The Other Key"),
      .shows = {
          list("The Morning Table~Guests, papers and the day ahead.|"
               "The Market Run~Two cooks, twenty pounds and one hour before the stalls close.|"
               "Ballroom Summer~Eight couples are left, and tonight they face the tango.|"
               "Bricks & Mortar~A derelict chapel is to become a family home.|"
               "The Village Choir~Rehearsals begin for the county final.|"
               "Four in a Row~The quiz in which one wrong answer clears the board.|"
               "The Paint Shop~Family heirlooms get a second life.|"
               "Pier Street~Nora has news, and the café is the wrong place for it."),
          list("World Tonight~The day's main stories, with reports from our correspondents.|"
               "The Briefing~Headlines, weather and what to watch for.|"
               "Markets & Money~The closing figures and what they mean at home.|"
               "Hard Questions~One guest, half an hour, no notes.|"
               "Dateline Europe~The week as the continent's papers saw it.|"
               "Council Live~Questions to the mayor, from the chamber."),
          list("Football: Kelvane – Brightholm~Second meets third with six games to go.|"
               "Hill Climb Diaries~Behind the scenes with the smallest team on the grid.|"
               "Tennis: Osterby Open~The quarter-finals, from centre court.|"
               "Rugby: Aldermere – Ferrow~The oldest derby of the league.|"
               "Track & Field~Highlights of the indoor championships.|"
               "The Final Whistle~Every goal of the weekend, with our panel."),
          {},
          list("The Secret Life of Kelp~A year in the forests under the waves.|"
               "Inside the Deep Drill~Engineers bore through two miles of ice.|"
               "The Slow Train South~From the fjords to the olive groves, by branch line.|"
               "Wolves & Ravens~An unlikely partnership, filmed over three winters.|"
               "How Bridges Stand~From rope and stone to a mile of steel.|"
               "Cities of Sand~Archaeologists map a lost caravan road."),
          {},
          list("Songs From the Tram~An acoustic set between two termini.|"
               "Midnight Trio~Piano, bass and brushes, recorded live.|"
               "An Opera in the Quarry~The summer's most talked-about production.|"
               "The Top Twenty~This week's chart, counted down.|"
               "Rhythm & Roots~New voices from the festival stages."),
          list("After Hours~For adults only.|Late Lounge~For adults only."),
      }};
}

// The title lists are as long as the English ones, so a number falls on the same positions in
// either language. They are no translation, though: number 6 is "A House Under the Ice" there and
// "Le Témoin de la rue Haute" here. The lists for the dice differ in length, with 9 heroes here
// and 11 there.
Words french() {
  // Settings bring their own small linking words, because `title()` adds no more than a space: "Le
  // Phare" and "du Nord" make "Le Phare du Nord". `shows` has the same eight places as in English,
  // the fourth and the sixth empty, so that one theme means one position in both languages.
  return {
      .subjects = list(
          "Le Gardien|Un hiver|Le Dernier Train|La Cartographe|Les Ombres|Une maison|Le Témoin|"
          "Lettres|L'Apiculteur|Les Inconnus|La Longue Route|Un voleur|Le Chœur|La Louve|Les Rois|"
          "Le Verger|Cendres|Le Passeur|L'Étrangère|Le Murmure|Les Filles|Le Phare|Meurtre|"
          "L'Astronome|Trois jours|Le Jardin|Échos|La Doublure|Une promesse|L'Aviatrice|Fantômes|"
          "L'Horloger|Une nuit|La Couronne|L'Orage|Le Chasseur|Une valse|Le Pont|Le Feu|"
          "L'Héritière|Le Secret|Les Évadés|Deux sœurs|Le Procès|Un été|La Traversée|Le Refuge"),
      .settings = list(
          "des marées|du Nord|à marée basse|dans la brume|avant l'aube|sous la glace|"
          "de la rue Haute|à Lisbonne|de minuit|après la pluie|en exil|de la neuvième lune|"
          "au bord du fleuve|sans nom|d'octobre|à la frontière|pour Inès|sur la lande|des dunes|"
          "au bout du monde|parmi les roseaux|en bleu|de l'autre rive|des profondeurs|du quai six|"
          "derrière le mur|entre deux mers|du glacier|de Belle-Anse|des Cévennes|au clair de lune|"
          "de verre|du col perdu|à contre-jour|des îles|de la Saint-Jean|en Camargue|"
          "sous les tilleuls|du grand large|de papier|à l'horizon"),
      .kidsSubjects =
          list("Capitaine Confiture|Hugo le hibou|Pim & Pomme|Petit Robot|Lili Noisette|"
               "L'Ours Barnabule|Citron le chat|Professeur Macareux|Zélie|"
               "La Bande à Bouton|Tina la tortue"),
      .kidsSettings = list("et le cerf-volant|sur la Lune|à la plage|sauve Noël|"
                           "et le dragon de papier|au pays des nuages|et le trésor|"
                           "et le gros rhume|sous la mer|au cirque|dans la neige|"
                           "et le bus de nuit|dans la jungle"),
      .heroes = list("Un ancien guide de montagne|Une jeune légiste|Un chef d'orchestre déchu|"
                     "Le dernier gardien d'un phare|Une infirmière de nuit|Un petit faussaire|"
                     "Une astronome qui perd la vue|Une institutrice de village|"
                     "Un inspecteur à la veille de sa retraite"),
      .deeds = list("revient sur son île après vingt ans|découvre une lettre jamais envoyée|"
                    "accepte un dernier contrat|recueille un inconnu sans mémoire|"
                    "hérite d'une maison criblée de dettes|entreprend de traverser le pays à pied|"
                    "assiste à une disparition que personne ne veut croire"),
      .twists = list("Au matin, tout le village a une raison de mentir.|"
                     "L'hiver va fermer la seule route.|"
                     "Ce qui n'était qu'un service devient l'affaire d'une vie.|"
                     "Quelqu'un n'attendait que cela.|Il reste six jours pour tout réparer."),
      .kidsPlots = list("Un petit héros, une grande carte et un goûter à livrer avant la nuit.|"
                        "Tout le monde dit que c'est impossible, alors les amis s'y mettent.|"
                        "Quelque chose ronfle au grenier, et ça réclame des crêpes."),
      .firstNames = list("Maëlle|Gaspard|Inès|Anatole|Salomé|Émile|Nadia|Bastien|Léonie|Karim"),
      .lastNames = list("Delorme|Vasseur|Kerbrat|Aubépin|Marchal|Benali|Roussier|Castagne|Lenoir"),
      .episodes = list("L'Arrivée|Basses eaux|Vieilles dettes|On frappe|La Longue Nuit|Le Gué|"
                       "Ce que savait la rivière|Sursis|L'Offre|Dégel|Sans retour|Retrouvailles|"
                       "L'Autre Clé"),
      .shows = {
          list("La Table du matin~Des invités, la presse et la journée qui commence.|"
               "Retour du marché~Deux cuisiniers, vingt euros et une heure pour convaincre.|"
               "Le Grand Bal~Il reste huit couples, et ce soir c'est le tango.|"
               "Pierres & Jardins~Une chapelle en ruine devient une maison de famille.|"
               "Le Mot de la fin~Le jeu où une seule erreur efface tout.|"
               "Rue des Lilas~Salomé a une nouvelle, et le café n'est pas le bon endroit.|"
               "Les Ateliers~Des objets de famille retrouvent leur éclat."),
          list("Le Journal~L'essentiel de l'actualité, avec nos envoyés spéciaux.|"
               "Le Point du jour~Les titres, la météo et les rendez-vous à suivre.|"
               "Éco & Conso~Les chiffres du jour et ce qu'ils changent pour vous.|"
               "Face à face~Un invité, une demi-heure, pas de notes.|"
               "Vu d'Europe~La semaine racontée par la presse du continent."),
          list("Football : Valmont – Port-Aubin~Le deuxième reçoit le troisième.|"
               "Cyclisme : Tour des Causses~Quatrième étape, avec une arrivée au sommet.|"
               "Tennis : Open de Belle-Anse~Les quarts de finale, sur le court central.|"
               "Rugby : Castelnoir – Brive-Haute~Le plus vieux derby du championnat.|"
               "Voile & Large~Le point sur la course autour du monde.|"
               "Coup de sifflet~Tous les buts du week-end, avec nos consultants."),
          {},
          list("La Vie secrète des algues~Un an dans les forêts sous-marines.|"
               "Sous la calotte~Des ingénieurs forent trois kilomètres de glace.|"
               "Le Petit Train du Sud~Des fjords aux oliviers, par les lignes oubliées.|"
               "Loups & Corbeaux~Une alliance inattendue, filmée pendant trois hivers.|"
               "Cités de sable~Des archéologues retrouvent une route des caravanes."),
          {},
          list("Chansons du tramway~Un concert acoustique entre deux terminus.|"
               "Trio de minuit~Piano, contrebasse et balais, en public.|"
               "Un opéra dans la carrière~Le spectacle dont tout l'été a parlé.|"
               "Le Classement~Les vingt titres de la semaine."),
          list("Après minuit~Réservé aux adultes.|Salon privé~Réservé aux adultes."),
      }};
}

} // namespace

// Gives the one shared table of a language. It lives until the program ends, so a caller may keep
// the reference.
const Words& Words::of(bool inFrench) {
  // Both languages are built together at the first call, and C++ makes other threads wait until
  // that is done. Their order is fixed by the index below: false is 0, English, and true is 1,
  // French.
  static const Words both[] = {english(), french()};
  return both[inFrench];
}

// Stands apart from the tables of the languages because `title()` puts the same towns before
// English and French titles.
const QStringList& Words::places() {
  // Made once, as `title()` asks for the list twice in a turn of its loop and once more for the
  // next. Towns added at the end leave the first 31 rounds of titles as they were; one put in
  // front shifts every prefix. A town listed twice would give two numbers the same title.
  static const auto towns = list(
      "Harrow|Valmont|Osterby|Kelvane|Brightholm|Castelnoir|Ferrow|Aldermere|Ister|Port-Aubin|"
      "Marenne|Thornwick|Solvay|Ravenna Bay|Eldham|Brume|Calder|Vireux|Norwood|Saint-Orme|Tarnside|"
      "Loriac|Wexcombe|Aubrac|Skerry|Montclair|Dunmere|Orsanne|Halden|Peyrelade|Ashby");
  return towns;
}

// Steps through both lists at once, so that neighbouring numbers differ in both halves: 0 is "The
// Keeper of the North" and 1 is "A Winter at Low Tide". Number 50 takes index 3 of 47 and index 9
// of 41, "The Cartographer in Lisbon". The number must be zero or more, since `%` keeps the sign
// and a negative index lies outside the list.
QString Words::title(int number, bool forKids) const {
  // Both choices follow the same flag, so the rounds below are counted with the lengths of the
  // lists in use: 1,927 titles to a round, or 143 for children.
  const auto& first = forKids ? kidsSubjects : subjects;
  const auto& second = forKids ? kidsSettings : settings;
  // The lengths of the two lists have no common factor, so all pairs come before one repeats.
  QString title = first[number % first.size()] + u' ' + second[number % second.size()];
  // Counts how often all pairs have been used up, and writes that in towns before the title. Round
  // 0 adds nothing; number 1,927 opens round 1 with "Harrow: The Keeper of the North", and 3,854
  // opens round 2 with "Valmont: ". This relies on lengths without a common factor: with 12 and 14
  // the pairs would repeat after 84 numbers, but the town would change only after 168.
  for (auto round = number / (first.size() * second.size()); round > 0; round /= places().size()) {
    // Taking one off first gives round 1 the first town, and uses all 31 before a second one is
    // put in front. The loop then divides the lowered number: round 31 becomes 30, which is
    // "Ashby: ", and 30 / 31 ends the loop. Round 32 becomes 31, which is index 0, and 31 / 31
    // leaves 1 for another turn: "Harrow: Harrow: ".
    title.prepend(places()[--round % places().size()] + ": ");
  }
  return title;
}

// Makes two sentences of three draws, such as "A night nurse agrees to one last job. Winter is
// closing the only road out." It leaves `kidsPlots` alone, whose entries are whole plots already.
QString Words::plot(Dice& dice) const {
  // The braces fix the order of the draws as hero, deed and twist, since C++ evaluates a braced
  // list from left to right. As operands of one `+` they could be drawn in another order by
  // another compiler, and the same dice would tell another story.
  const QStringList parts{dice.pick(heroes), dice.pick(deeds) + u'.', dice.pick(twists)};
  return parts.join(u' ');
}

// Nothing here remembers which names were given, so they can repeat: there are 12 × 10 = 120 in
// English and 10 × 9 = 90 in French.
QString Words::person(Dice& dice) const {
  // Drawn in a statement of its own, because C++ leaves open which side of the `+` below is
  // evaluated first; the last name could otherwise take the first draw.
  const auto first = dice.pick(firstNames);
  return first + u' ' + dice.pick(lastNames);
}
