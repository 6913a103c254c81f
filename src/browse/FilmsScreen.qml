import Tavlo.Browse

CatalogScreen { ofSeries: false }
