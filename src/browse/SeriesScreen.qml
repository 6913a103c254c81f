import Tavlo.Browse

CatalogScreen { ofSeries: true }
